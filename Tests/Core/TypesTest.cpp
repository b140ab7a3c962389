#include "CoreTypes.h"

#include <gtest/gtest.h>
