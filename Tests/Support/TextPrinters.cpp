#include "TextPrinters.h"

#include "Containers/StringConv.h"
#include "Internationalization/Text.h"

#include <ostream>

void PrintTo(FStringView text, std::ostream* out)
{
	*out << '"' << TCHAR_TO_UTF8(text) << '"';
}

void PrintTo(const FString& text, std::ostream* out)
{
	PrintTo(FStringView(text), out);
}

void PrintTo(const FName& name, std::ostream* out)
{
	PrintTo(name.ToString(), out);
}
