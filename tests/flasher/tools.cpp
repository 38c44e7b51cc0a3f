#include "tools.h"

int returnThroughLibrary(int result)
{
    return result;
}
