#pragma once

#include "Containers/String.h"
#include "Policies/PrettyJsonPrintPolicy.h"
#include "Templates/SharedPointer.h"

/** Receives the text that FJsonSerializer writes. The print policy determines the format. */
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
	/** Creates a writer that appends to `out`. The string must exist as long as the writer. */
	static TSharedRef<TJsonWriter<CharType, PrintPolicy>> Create(FString* out)
	{
		return MakeShared<TJsonWriter<CharType, PrintPolicy>>(out);
	}
};
