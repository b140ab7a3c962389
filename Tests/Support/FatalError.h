#pragma once

#include "Misc/AssertionMacros.h"
#include "Templates/Function.h"

#include <gtest/gtest.h>

#include <exception>
#include <string>

/** Exception that a failed check or a fatal log line throws in tests. A test that does not expect it fails. */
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

/** Makes fatal failures throw FFatalError. Called before the first test. */
void ThrowFatalErrors();

/** Succeeds if the action ends in a fatal failure whose condition or message contains this text. */
testing::AssertionResult FailsWith(TFunctionRef<void()> action, const char* text);

/** Expects a fatal failure: EXPECT_FATAL(map.FindChecked(3), "Pair != nullptr") */
#define EXPECT_FATAL(Statement, Text) EXPECT_TRUE(FailsWith([&] { (void)(Statement); }, Text))
