#pragma once

#include "Misc/AssertionMacros.h"
#include "Templates/Function.h"

#include <gtest/gtest.h>

#include <exception>
#include <string>

/** What a failed check or a fatal log line becomes in tests: it unwinds to the test, which fails by it unless it expects it. */
class FFatalError : public std::exception
{
public:
	explicit FFatalError(const FFatalReport& report);

	const char* what() const noexcept override { return Text.c_str(); }

	/** The condition and the message as reported. */
	const std::string Expression;
	const std::string Message;

private:
	const std::string Text;
};

/** Lets fatal failures throw. The bench does this before the first test. */
void ThrowFatalErrors();

/** Whether an action ends in a fatal failure whose condition or message holds this text. */
testing::AssertionResult FailsWith(TFunctionRef<void()> action, const char* text);

/** EXPECT_FATAL(map.FindChecked(3), "Pair != nullptr") */
#define EXPECT_FATAL(Statement, Text) EXPECT_TRUE(FailsWith([&] { (void)(Statement); }, Text))
