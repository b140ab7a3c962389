#pragma once

#include "Containers/String.h"
#include "Templates/ValueOrError.h"

/** Why an expression has no value, in words for whoever typed it. */
struct FExpressionError
{
	FString Text;
};

/** Works out what people type where a number is asked for: "2 * (3 + 4) ^ 2", with + - * / % ^, signs and brackets. */
class ENGINE_API FBasicMathExpressionEvaluator
{
public:
	TValueOrError<double, FExpressionError> Evaluate(const TCHAR* expression) const;
};
