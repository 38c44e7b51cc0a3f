#pragma once

// From a library that the package brings along.
int answerOfTools(int answer);
