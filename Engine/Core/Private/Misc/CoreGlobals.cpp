#include "CoreTypes.h"
