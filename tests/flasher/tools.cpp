#include "tools.h"

int answerOfTools(int answer)
{
    return answer;
}
