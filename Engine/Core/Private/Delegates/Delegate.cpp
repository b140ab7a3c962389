#include "Delegates/DelegateHandle.h"

constinit TAtomic<uint64> FDelegateHandle::LastId = 0;
