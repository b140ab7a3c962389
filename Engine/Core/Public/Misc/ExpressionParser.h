#pragma once

#include "Containers/String.h"
#include "Misc/Optional.h"

/** Works out what people type into number fields: + - * / % ^, brackets and signs, "sqrt(4)" not. */
class ENGINE_API FBasicMathExpressionEvaluator
{
public:
	/** The result, or nothing with the reason in `outError`. */
	TOptional<double> Evaluate(const TCHAR* expression, FString* outError = nullptr) const;
};
