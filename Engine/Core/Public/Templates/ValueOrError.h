#pragma once

#include "Misc/Optional.h"

/** What an attempt has come to: a value, or the reason why there is none. */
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
