#pragma once

// Prints texts and transforms readably when a test fails. Every test source has to include this header. Without it, a failure prints raw
// bytes.

#include <iosfwd>

class FName;
class FString;
class FStringView;
class FText;

std::ostream& operator<<(std::ostream& out, const FString& text);
std::ostream& operator<<(std::ostream& out, FStringView text);
std::ostream& operator<<(std::ostream& out, const FName& name);
std::ostream& operator<<(std::ostream& out, const FText& text);

namespace UE::Math
{
	template <typename T>
	struct TVector;
	template <typename T>
	struct TRotator;
	template <typename T>
	struct TQuat;

	std::ostream& operator<<(std::ostream& out, const TVector<double>& vector);
	std::ostream& operator<<(std::ostream& out, const TRotator<double>& rotator);
	std::ostream& operator<<(std::ostream& out, const TQuat<double>& quat);
}
