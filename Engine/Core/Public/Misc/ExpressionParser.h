#pragma once

#include "Containers/String.h"
#include "Templates/ValueOrError.h"

/** Message for the user if an expression cannot be evaluated. */
struct FExpressionError
{
	FString Text;
};

/** Evaluates expressions that users type into number fields, for example "2 * (3 + 4) ^ 2". Supports + - * / % ^, signs and brackets. */
class ENGINE_API FBasicMathExpressionEvaluator
{
public:
	TValueOrError<double, FExpressionError> Evaluate(const TCHAR* expression) const;
};
