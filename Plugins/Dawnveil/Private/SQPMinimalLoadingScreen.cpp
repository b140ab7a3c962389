#include "SQPMinimalLoadingScreen.h"
