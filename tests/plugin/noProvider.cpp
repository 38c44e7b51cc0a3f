// A library that is no plug-in.
int answer()
{
    return 42;
}
