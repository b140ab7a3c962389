#include "ReflectedTypes.h"

#include <gtest/gtest.h>

TEST(Types, Smoke)
{
	UReflectedObject* const object = NewObject<UReflectedObject>();
	EXPECT_EQ(object->BaseNumber, 7);
}
