#pragma once

#include "Containers/String.h"
#include "Templates/SharedPointer.h"

/** Contains a JSON text that FJsonSerializer reads. */
template <typename CharType = TCHAR>
class TJsonReader
{
public:
	explicit TJsonReader(FString text) : Text(MoveTemp(text)) {}

	const FString& GetText() const { return Text; }
	/** Returns the reason why FJsonSerializer could not read the text. Empty if there was no error. */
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
