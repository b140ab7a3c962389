#pragma once

#include "Containers/String.h"
#include "Templates/SharedPointer.h"

/** JSON text as input for FJsonSerializer. */
template <typename CharType = TCHAR>
class TJsonReader
{
public:
	explicit TJsonReader(FString text) : Text(MoveTemp(text)) {}

	const FString& GetText() const { return Text; }
	/** Returns the reason why the text could not be read. */
	const FString& GetErrorMessage() const { return ErrorMessage; }

private:
	friend struct FJsonSerializer;

	FString Text;
	FString ErrorMessage;
};

template <typename CharType = TCHAR>
struct TJsonReaderFactory
{
	static TSharedRef<TJsonReader<CharType>> Create(const FString& text) { return MakeShared<TJsonReader<CharType>>(text); }
};
