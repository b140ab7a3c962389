#pragma once

#include "Containers/Array.h"
#include "Misc/StringBuilder.h"

/** Converts text to UTF-8. The converted text is valid as long as this object exists. Invalid characters become U+FFFD. */
class ENGINE_API FTCHARToUTF8
{
public:
	explicit FTCHARToUTF8(FStringView text);
	FTCHARToUTF8(const TCHAR* text, int32 length) : FTCHARToUTF8(FStringView(text, length)) {}

	const ANSICHAR* Get() const { return Bytes.GetData(); }
	/** Length in bytes, without the terminating zero. */
	int32 Length() const { return Bytes.Num() - 1; }

private:
	TArray<ANSICHAR, TInlineAllocator<256>> Bytes;
};

/** Converts UTF-8 to text. The converted text is valid as long as this object exists. Invalid UTF-8 becomes U+FFFD. */
class ENGINE_API FUTF8ToTCHAR
{
public:
	explicit FUTF8ToTCHAR(const ANSICHAR* text);
	FUTF8ToTCHAR(const ANSICHAR* text, int32 length) { Characters.AppendUtf8(text, length); }

	const TCHAR* Get() const { return Characters.ToString(); }
	int32 Length() const { return Characters.Len(); }

private:
	TStringBuilder<256> Characters;
};

/** Only for arguments of a function call. Do not store the pointer: the text is destroyed after the expression. */
#define TCHAR_TO_UTF8(text) FTCHARToUTF8(text).Get()
#define UTF8_TO_TCHAR(text) FUTF8ToTCHAR(text).Get()
#define TCHAR_TO_ANSI(text) TCHAR_TO_UTF8(text)
#define ANSI_TO_TCHAR(text) UTF8_TO_TCHAR(text)
