#pragma once

#include "Containers/String.h"
#include "Policies/PrettyJsonPrintPolicy.h"
#include "Templates/SharedPointer.h"

/** Output of FJsonSerializer, and its format. */
template <typename CharType = TCHAR, typename PrintPolicy = TPrettyJsonPrintPolicy<CharType>>
class TJsonWriter
{
public:
	explicit TJsonWriter(FString* out) : Out(out) {}

	bool Close() { return true; }

private:
	friend struct FJsonSerializer;

	FString* Out;
};

template <typename CharType = TCHAR, typename PrintPolicy = TPrettyJsonPrintPolicy<CharType>>
struct TJsonWriterFactory
{
	/** Appends to the text, which must outlive the writer. */
	static TSharedRef<TJsonWriter<CharType, PrintPolicy>> Create(FString* out)
	{
		return MakeShared<TJsonWriter<CharType, PrintPolicy>>(out);
	}
};
