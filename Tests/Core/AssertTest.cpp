#include "Containers/Map.h"
#include "FatalError.h"

#include <cstring>

/** People and other tests read the messages of failed checks, so the condition has to appear exactly as in the source. */
TEST(Assert, ReportsTheConditionAsTyped)
{
	const TArray<int32> mFactoryBuildings;
	const int32 buildable = 4;
	// The messages repeat the source text with its spaces, so clang-format must not change them.
	// clang-format off
	const struct
	{
		TFunction<void()> Fail;
		const char* Expression;
		const char* Message;
	} cases[] = {
		{[&] { check(mFactoryBuildings.Contains( buildable )); }, "mFactoryBuildings.Contains( buildable )", ""},
		{[&] { check(TPair<int32, int32>(1, 2).Key == INDEX_NONE); }, "TPair<int32, int32>(1, 2).Key == INDEX_NONE", ""},
		{[&] { checkf(!buildable, TEXT("%s is %d"), TEXT("it"), buildable); }, "!buildable", "it is 4"},
		{[] { checkNoEntry(); }, "!\"Enclosing block should never be called\"", ""},
		{[] { unimplemented(); }, "!\"Unimplemented function called\"", ""},
	};
	// clang-format on
	for (const auto& [fail, expression, message] : cases)
	{
		try
		{
			fail();
			ADD_FAILURE() << expression << " did not fail";
		}
		catch (const FFatalError& error)
		{
			EXPECT_EQ(error.Expression, expression);
			EXPECT_EQ(error.Message, message);
			EXPECT_TRUE(std::strstr(error.what(), "[Tests/Core/AssertTest.cpp:"));
		}
	}
}

TEST(AssertDeathTest, EndsTheProgramWithoutAHandler)
{
	EXPECT_DEATH(
		{
			SetFatalHandler(nullptr);
			checkf(1 == 2, TEXT("as expected"));
		},
		"1 == 2: as expected");
}
