#include "CoreTypes.h"

#include <gtest/gtest.h>

namespace TypesTest
{
	enum class EFlags : uint8
	{
		None = 0,
		First = 1,
		Second = 2,
	};
	ENUM_CLASS_FLAGS(EFlags)
}

TEST(Types, ScopedEnumsWorkAsFlags)
{
	using TypesTest::EFlags;
	const EFlags flags = EFlags::First | EFlags::Second;
	EXPECT_TRUE(EnumHasAllFlags(flags, EFlags::First | EFlags::Second));
	EXPECT_FALSE(EnumHasAnyFlags(flags & EFlags::Second, EFlags::First));
}
