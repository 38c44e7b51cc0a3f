// A library without the functions that a CMPI plug-in must have.
int getNumber()
{
    return 42;
}
