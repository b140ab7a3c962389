#pragma once

#include "Misc/Optional.h"

/** Result of an operation that may fail: a value or an error. */
template <typename ValueType, typename ErrorType>
class TValueOrError
{
public:
	TValueOrError(ValueType value) : Value(MoveTemp(value)) {}
	TValueOrError(ErrorType error) : Error(MoveTemp(error)) {}

	bool IsValid() const { return Value.IsSet(); }
	const ValueType& GetValue() const { return Value.GetValue(); }
	const ErrorType& GetError() const { return Error.GetValue(); }

private:
	TOptional<ValueType> Value;
	TOptional<ErrorType> Error;
};
