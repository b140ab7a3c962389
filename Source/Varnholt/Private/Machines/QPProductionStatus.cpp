#include "Machines/QPProductionStatus.h"
