#include "TextPrinters.h"

#include "Containers/StringConv.h"
#include "Internationalization/Text.h"
#include "Math/Quat.h"
#include "Math/Rotator.h"
#include "Math/Vector.h"

#include <ostream>

std::ostream& operator<<(std::ostream& out, FStringView text)
{
	return out << '"' << TCHAR_TO_UTF8(text) << '"';
}

std::ostream& operator<<(std::ostream& out, const FString& text)
{
	return out << FStringView(text);
}

std::ostream& operator<<(std::ostream& out, const FName& name)
{
	return out << name.ToString();
}

std::ostream& operator<<(std::ostream& out, const FText& text)
{
	return out << text.ToString();
}

std::ostream& UE::Math::operator<<(std::ostream& out, const FVector& vector)
{
	return out << vector.ToString();
}

std::ostream& UE::Math::operator<<(std::ostream& out, const FRotator& rotator)
{
	return out << rotator.ToString();
}

std::ostream& UE::Math::operator<<(std::ostream& out, const FQuat& quat)
{
	return out << quat.ToString();
}
