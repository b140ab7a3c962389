#include "HAL/Memory.h"
#include "Internationalization/Text.h"
#include "Misc/CString.h"
#include "Misc/Parse.h"
#include "Serialization/Archive.h"
#include "UObject/Property.h"
#include "UObject/PropertyText.h"

#include <charconv>
#include <cmath>
#include <cstdlib>
#include <limits>

// Properties whose values have a plain C++ type: numbers, enums, names and texts

template <typename T, typename Super>
TTypedProperty<T, Super>::TTypedProperty(EPropertyKinds kinds) : Super(kinds)
{
	this->ElementSize = sizeof(T);
	this->Alignment = alignof(T);
	this->PropertyFlags = CPF_ZeroConstructor;
	if constexpr (std::is_arithmetic_v<T>)
	{
		this->PropertyFlags |= CPF_IsPlainOldData;
	}
	if constexpr (std::is_trivially_destructible_v<T>)
	{
		this->PropertyFlags |= CPF_NoDestructor;
	}
	if constexpr (!std::is_same_v<T, FText>)
	{
		this->PropertyFlags |= CPF_HasGetValueTypeHash;
	}
}

template <typename T, typename Super>
void TTypedProperty<T, Super>::InitializeValue(void* value) const
{
	::new (value) T();
}

template <typename T, typename Super>
void TTypedProperty<T, Super>::DestroyValue(void* value) const
{
	static_cast<T*>(value)->~T();
}

template <typename T, typename Super>
void TTypedProperty<T, Super>::CopySingleValue(void* target, const void* source) const
{
	*static_cast<T*>(target) = *static_cast<const T*>(source);
}

template <typename T, typename Super>
bool TTypedProperty<T, Super>::Identical(const void* a, const void* b, uint32 portFlags) const
{
	const T& left = *static_cast<const T*>(a);
	const T& right = *static_cast<const T*>(b);
	if constexpr (std::is_same_v<T, FText>)
	{
		return left.IdenticalTo(right);
	}
	else if constexpr (std::is_same_v<T, FString>)
	{
		return left.Equals(right, ESearchCase::CaseSensitive);
	}
	else
	{
		return left == right;
	}
}

template <typename T, typename Super>
uint32 TTypedProperty<T, Super>::GetValueTypeHash(const void* value) const
{
	if constexpr (std::is_same_v<T, FText>)
	{
		return Super::GetValueTypeHash(value);
	}
	else
	{
		return GetTypeHash(*static_cast<const T*>(value));
	}
}

template <typename T, typename Super>
void TTypedProperty<T, Super>::SerializeItem(FArchive& ar, void* value, const void* defaults) const
{
	ar << *static_cast<T*>(value);
}

template class TTypedProperty<FName, FProperty>;
template class TTypedProperty<FString, FProperty>;
template class TTypedProperty<FText, FProperty>;

// Numbers

template <typename T>
void TNumericProperty<T>::SetIntPropertyValue(void* value, int64 number) const
{
	*static_cast<T*>(value) = T(number);
}

template <typename T>
int64 TNumericProperty<T>::GetSignedIntPropertyValue(const void* value) const
{
	return int64(*static_cast<const T*>(value));
}

template <typename T>
uint64 TNumericProperty<T>::GetUnsignedIntPropertyValue(const void* value) const
{
	return uint64(GetSignedIntPropertyValue(value));
}

template <typename T>
void TNumericProperty<T>::SetFloatingPointPropertyValue(void* value, double number) const
{
	*static_cast<T*>(value) = T(number);
}

template <typename T>
double TNumericProperty<T>::GetFloatingPointPropertyValue(const void* value) const
{
	return double(*static_cast<const T*>(value));
}

template <typename T>
void TNumericProperty<T>::SetNumericPropertyValueFromString(void* value, const TCHAR* text) const
{
	LexFromString(*static_cast<T*>(value), text);
}

template <typename T>
FString TNumericProperty<T>::GetCPPType() const
{
	if constexpr (std::is_floating_point_v<T>)
	{
		return sizeof(T) == 4 ? TEXT("float") : TEXT("double");
	}
	return FString::Printf(TEXT("%sint%d"), std::is_signed_v<T> ? TEXT("") : TEXT("u"), int32(sizeof(T) * 8));
}

template <typename T>
void TNumericProperty<T>::ExportTextItem(
	FString& out, const void* value, const void* defaults, UObject* owner, uint32 portFlags) const
{
	// Writes the shortest text from which exactly the same number can be read.
	const T number = *static_cast<const T*>(value);
	char text[32];
	const std::to_chars_result end = std::to_chars(text, text + sizeof(text), number);
	bool isWhole = true;
	for (const char* c = text; c != end.ptr; ++c)
	{
		out.AppendChar(*c);
		isWhole &= *c == '-' || (*c >= '0' && *c <= '9');
	}
	if (std::is_floating_point_v<T> && isWhole)
	{
		out += TEXT(".0");
	}
}

namespace
{
	/** Returns false if the text is not a number of type T, or out of range. */
	template <typename T>
	bool ReadNumber(const FString& word, T& out)
	{
		char text[64] = {};
		int32 length = 0;
		for (TCHAR c : word)
		{
			if (c >= 128 || length == sizeof(text) - 1)
			{
				return false;
			}
			text[length++] = char(c);
		}
		const char* const begin = text + (length > 1 && text[0] == '+' && text[1] != '-');
		const char* const end = text + length;
		T number{};
		std::from_chars_result result = std::from_chars(begin, end, number);
		if constexpr (std::is_integral_v<T>)
		{
			// Texts such as "1e3" and "7.0" are also valid integers.
			double real = 0;
			if (result.ec == std::errc() && result.ptr != end)
			{
				result = std::from_chars(begin, end, real);
				const double limit = std::ldexp(1., std::numeric_limits<T>::digits);
				const bool fits = real < limit && real >= (std::is_signed_v<T> ? -limit : 0.);
				if (!fits || real != std::trunc(real))
				{
					return false;
				}
				number = T(real);
			}
		}
		else if (result.ec == std::errc::result_out_of_range)
		{
			// Only a number that is too large is an error. A number that is too close to 0 is rounded.
			number = T(strtod(begin, nullptr));
			result.ec = std::isfinite(number) ? std::errc() : result.ec;
		}
		if (result.ec != std::errc() || result.ptr != end)
		{
			return false;
		}
		out = number;
		return true;
	}
}

template <typename T>
const TCHAR* TNumericProperty<T>::ImportTextItem(
	const TCHAR* text, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors) const
{
	FString word;
	const TCHAR* const end = FPropertyText::ReadWord(text, word, portFlags);
	return end && ReadNumber(word, *static_cast<T*>(value)) ? end : nullptr;
}

#define INSTANTIATE_NUMERIC_PROPERTY(T)                                                                                          \
	template class TTypedProperty<T, FNumericProperty>;                                                                          \
	template class TNumericProperty<T>;
INSTANTIATE_NUMERIC_PROPERTY(int8)
INSTANTIATE_NUMERIC_PROPERTY(int16)
INSTANTIATE_NUMERIC_PROPERTY(int32)
INSTANTIATE_NUMERIC_PROPERTY(int64)
INSTANTIATE_NUMERIC_PROPERTY(uint8)
INSTANTIATE_NUMERIC_PROPERTY(uint16)
INSTANTIATE_NUMERIC_PROPERTY(uint32)
INSTANTIATE_NUMERIC_PROPERTY(uint64)
INSTANTIATE_NUMERIC_PROPERTY(float)
INSTANTIATE_NUMERIC_PROPERTY(double)

// Enums

namespace
{
	void ExportEnumerator(FString& out, const UEnum* type, int64 value)
	{
		const FString name = type->GetNameStringByValue(value);
		out += name.IsEmpty() ? LexToString(value) : name;
	}

	/** Parses the name of an enumerator, or a number if there is no such name. */
	const TCHAR* ImportEnumerator(
		const TCHAR* text, const UEnum* type, const FNumericProperty* property, void* value, uint32 portFlags)
	{
		FString word;
		const TCHAR* const end = FPropertyText::ReadWord(text, word, portFlags);
		int64 number = end ? type->GetValueByNameString(word) : int64(INDEX_NONE);
		const int32 bits = property->ElementSize * 8;
		if (number == INDEX_NONE && !(end && ReadNumber(word, number) && (bits == 64 || number >> bits == 0 || number < 0)))
		{
			return nullptr;
		}
		property->SetIntPropertyValue(value, number);
		return end;
	}
}

FString FByteProperty::GetCPPType() const
{
	return Enum ? FString::Printf(TEXT("TEnumAsByte<%s>"), *Enum->GetName()) : FString(TEXT("uint8"));
}

void FByteProperty::ExportTextItem(FString& out, const void* value, const void* defaults, UObject* owner, uint32 portFlags) const
{
	if (Enum)
	{
		ExportEnumerator(out, Enum, GetPropertyValue(value));
	}
	else
	{
		TNumericProperty::ExportTextItem(out, value, defaults, owner, portFlags);
	}
}

const TCHAR* FByteProperty::ImportTextItem(
	const TCHAR* text, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors) const
{
	return Enum ? ImportEnumerator(text, Enum, this, value, portFlags)
				: TNumericProperty::ImportTextItem(text, value, owner, portFlags, errors);
}

FEnumProperty::FEnumProperty(UEnum* type, FNumericProperty* underlying)
	: FProperty(StaticKinds), Enum(type), Underlying(underlying)
{
	ElementSize = underlying->ElementSize;
	Alignment = underlying->GetMinAlignment();
	PropertyFlags = underlying->PropertyFlags;
}

FEnumProperty::~FEnumProperty()
{
	delete Underlying;
}

bool FEnumProperty::SameType(const FProperty* other) const
{
	return FProperty::SameType(other) && static_cast<const FEnumProperty*>(other)->Enum == Enum;
}

void FEnumProperty::InitializeValue(void* value) const
{
	Underlying->InitializeValue(value);
}

void FEnumProperty::DestroyValue(void* value) const {}

void FEnumProperty::CopySingleValue(void* target, const void* source) const
{
	Underlying->CopySingleValue(target, source);
}

bool FEnumProperty::Identical(const void* a, const void* b, uint32 portFlags) const
{
	return Underlying->Identical(a, b, portFlags);
}

void FEnumProperty::SerializeItem(FArchive& ar, void* value, const void* defaults) const
{
	Underlying->SerializeItem(ar, value, defaults);
}

FString FEnumProperty::GetCPPType() const
{
	return Enum->GetName();
}

void FEnumProperty::ExportTextItem(FString& out, const void* value, const void* defaults, UObject* owner, uint32 portFlags) const
{
	ExportEnumerator(out, Enum, Underlying->GetSignedIntPropertyValue(value));
}

const TCHAR* FEnumProperty::ImportTextItem(
	const TCHAR* text, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors) const
{
	return ImportEnumerator(text, Enum, Underlying, value, portFlags);
}

// Booleans

FBoolProperty::FBoolProperty() : FProperty(StaticKinds)
{
	ElementSize = 1;
	PropertyFlags = CPF_IsPlainOldData | CPF_ZeroConstructor | CPF_NoDestructor | CPF_HasGetValueTypeHash;
}

void FBoolProperty::SetPropertyValue(void* value, bool on) const
{
	uint8& byte = *static_cast<uint8*>(value);
	byte = IsNativeBool() ? uint8(on) : uint8((byte & ~FieldMask) | (on ? FieldMask : 0));
}

void FBoolProperty::InitializeValue(void* value) const
{
	SetPropertyValue(value, false);
}

void FBoolProperty::DestroyValue(void* value) const {}

void FBoolProperty::CopySingleValue(void* target, const void* source) const
{
	SetPropertyValue(target, GetPropertyValue(source));
}

bool FBoolProperty::Identical(const void* a, const void* b, uint32 portFlags) const
{
	return GetPropertyValue(a) == GetPropertyValue(b);
}

void FBoolProperty::SerializeItem(FArchive& ar, void* value, const void* defaults) const
{
	uint8 byte = GetPropertyValue(value);
	ar << byte;
	if (ar.IsLoading())
	{
		SetPropertyValue(value, byte != 0);
	}
}

bool FBoolProperty::NetSerializeItem(FArchive& ar, UPackageMap* map, void* value) const
{
	uint8 bit = GetPropertyValue(value);
	ar.SerializeBits(&bit, 1);
	if (ar.IsLoading())
	{
		SetPropertyValue(value, (bit & 1) != 0);
	}
	return true;
}

FString FBoolProperty::GetCPPType() const
{
	return TEXT("bool");
}

void FBoolProperty::ExportTextItem(FString& out, const void* value, const void* defaults, UObject* owner, uint32 portFlags) const
{
	out += GetPropertyValue(value) ? TEXT("True") : TEXT("False");
}

const TCHAR* FBoolProperty::ImportTextItem(
	const TCHAR* text, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors) const
{
	FString word;
	const TCHAR* const end = FPropertyText::ReadWord(text, word, portFlags);
	const bool on = word == TEXT("True") || word == TEXT("Yes") || word == TEXT("On") || word == TEXT("1");
	const bool off = word == TEXT("False") || word == TEXT("No") || word == TEXT("Off") || word == TEXT("0");
	if (!end || (!on && !off))
	{
		return nullptr;
	}
	SetPropertyValue(value, on);
	return end;
}

// Names and texts

FString FNameProperty::GetCPPType() const
{
	return TEXT("FName");
}

void FNameProperty::ExportTextItem(FString& out, const void* value, const void* defaults, UObject* owner, uint32 portFlags) const
{
	FPropertyText::WriteWord(out, GetPropertyValue(value).ToString(), portFlags);
}

const TCHAR* FNameProperty::ImportTextItem(
	const TCHAR* text, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors) const
{
	FString word;
	const TCHAR* const end = FPropertyText::ReadWord(text, word, portFlags);
	if (end)
	{
		SetPropertyValue(value, FName(*word));
	}
	return end;
}

FString FStrProperty::GetCPPType() const
{
	return TEXT("FString");
}

void FStrProperty::ExportTextItem(FString& out, const void* value, const void* defaults, UObject* owner, uint32 portFlags) const
{
	FPropertyText::WriteWord(out, GetPropertyValue(value), portFlags);
}

const TCHAR* FStrProperty::ImportTextItem(
	const TCHAR* text, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors) const
{
	return FPropertyText::ReadWord(text, *GetPropertyValuePtr(value), portFlags);
}

FString FTextProperty::GetCPPType() const
{
	return TEXT("FText");
}

void FTextProperty::ExportTextItem(FString& out, const void* value, const void* defaults, UObject* owner, uint32 portFlags) const
{
	// Writes the text's table and key, so that the text is translated after loading.
	const FText& text = GetPropertyValue(value);
	const FString reference = text.GetSourceReference();
	if (reference.IsEmpty())
	{
		FPropertyText::WriteWord(out, text.ToString(), portFlags);
	}
	out += reference;
}

const TCHAR* FTextProperty::ImportTextItem(
	const TCHAR* text, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors) const
{
	// Translatable texts are written as LOCTABLE("table", "key") or NSLOCTEXT("namespace", "key", "source").
	FPropertyText list(text);
	const bool isTable = list.Take(TEXT("LOCTABLE"));
	if (isTable || list.Take(TEXT("NSLOCTEXT")))
	{
		TArray<FString, TInlineAllocator<3>> parts;
		bool valid = list.Enter();
		while (valid && !list.Leave())
		{
			valid = list.ReadQuoted(parts.AddDefaulted_GetRef());
		}
		if (!valid || parts.Num() != (isTable ? 2 : 3))
		{
			return nullptr;
		}
		SetPropertyValue(value,
			isTable ? FText::FromStringTable(FName(*parts[0]), parts[1]) : FText::FromLiteral(*parts[0], *parts[1], *parts[2]));
		return list.GetPosition();
	}
	FString word;
	const TCHAR* const end = FPropertyText::ReadWord(text, word, portFlags);
	if (end)
	{
		SetPropertyValue(value, FText::FromString(MoveTemp(word)));
	}
	return end;
}
