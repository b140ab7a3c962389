#pragma once

#include "Containers/String.h"
#include "UObject/NameTypes.h"

class FArchive;

/** Types of value that an `FVariant` can hold. The numbers are saved and sent with the values. */
enum class EVariantTypes : int32
{
	Empty = 0,
	Bool = 2,
	Float = 10,
	Int32 = 14,
	Name = 19,
	String = 24,
};

/** Value whose type is known only at run time. Stored as serialized bytes. */
class ENGINE_API FVariant
{
public:
	FVariant() = default;
	FVariant(bool value);
	FVariant(float value);
	FVariant(int32 value);
	FVariant(const FName& value);
	FVariant(const FString& value);
	FVariant(const TCHAR* value) : FVariant(FString(value)) {}

	EVariantTypes GetType() const { return Type; }
	bool IsEmpty() const { return Type == EVariantTypes::Empty; }
	void Empty() { *this = FVariant(); }
	const TArray<uint8>& GetBytes() const { return Value; }

	/** Fatal if the variant holds another type. Check `GetType` first, or use `GetValueOr`. */
	template <typename T>
	T GetValue() const;
	/** Returns `otherwise` if the type differs. Use this function for data from outside. */
	template <typename T>
	T GetValueOr(T otherwise) const
	{
		return Type == TypeOf<T>() ? GetValue<T>() : otherwise;
	}

	bool operator==(const FVariant& other) const { return Type == other.Type && Value == other.Value; }

	/** Writes or reads the type and the number of bytes, each as an int32, and then the bytes. */
	friend ENGINE_API FArchive& operator<<(FArchive& archive, FVariant& variant);

private:
	template <typename T>
	static constexpr EVariantTypes TypeOf();

	EVariantTypes Type = EVariantTypes::Empty;
	TArray<uint8> Value;
};

// clang-format off
template <> constexpr EVariantTypes FVariant::TypeOf<bool>() { return EVariantTypes::Bool; }
template <> constexpr EVariantTypes FVariant::TypeOf<float>() { return EVariantTypes::Float; }
template <> constexpr EVariantTypes FVariant::TypeOf<int32>() { return EVariantTypes::Int32; }
template <> constexpr EVariantTypes FVariant::TypeOf<FName>() { return EVariantTypes::Name; }
template <> constexpr EVariantTypes FVariant::TypeOf<FString>() { return EVariantTypes::String; }
// clang-format on
