#include "FatalError.h"

#include "Containers/StringConv.h"

FFatalError::FFatalError(const FFatalReport& report)
	: Expression(report.Expression)
	, Message(TCHAR_TO_UTF8(report.Message))
	, Text(Expression + " | " + Message + " [" + report.File + ":" + std::to_string(report.Line) + "]")
{
}

void ThrowFatalErrors()
{
	SetFatalHandler([](const FFatalReport& report) { throw FFatalError(report); });
}

testing::AssertionResult FailsWith(TFunctionRef<void()> action, const char* text)
{
	try
	{
		action();
	}
	catch (const FFatalError& error)
	{
		if (error.Expression.find(text) != std::string::npos || error.Message.find(text) != std::string::npos)
		{
			return testing::AssertionSuccess();
		}
		return testing::AssertionFailure() << "it failed with: " << error.what();
	}
	return testing::AssertionFailure() << "it did not fail";
}
