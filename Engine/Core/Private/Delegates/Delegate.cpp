#include "Delegates/DelegateHandle.h"

uint64 FDelegateHandle::LastId = 0;
