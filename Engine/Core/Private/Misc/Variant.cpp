#include "Misc/Variant.h"

#include "Serialization/Archive.h"
#include "Serialization/MemoryReader.h"
#include "Serialization/MemoryWriter.h"

namespace
{
	template <typename T>
	TArray<uint8> ToBytes(T value)
	{
		TArray<uint8> bytes;
		FMemoryWriter writer(bytes);
		writer << value;
		return bytes;
	}

	/** Returns the value of a variant. If the stored bytes are incomplete, the missing bytes are read as zeros. */
	template <typename T>
	T FromBytes(const FVariant& variant, EVariantTypes type)
	{
		checkf(variant.GetType() == type, TEXT("The variant holds a value of type %d, not of type %d"), variant.GetType(), type);
		T value{};
		FMemoryReader reader(variant.GetBytes());
		reader << value;
		return value;
	}
}

FVariant::FVariant(bool value) : Type(EVariantTypes::Bool), Value(ToBytes(value)) {}

FVariant::FVariant(float value) : Type(EVariantTypes::Float), Value(ToBytes(value)) {}

FVariant::FVariant(int32 value) : Type(EVariantTypes::Int32), Value(ToBytes(value)) {}

FVariant::FVariant(const FName& value) : Type(EVariantTypes::Name), Value(ToBytes(value)) {}

FVariant::FVariant(const FString& value) : Type(EVariantTypes::String), Value(ToBytes(value)) {}

template <typename T>
T FVariant::GetValue() const
{
	return FromBytes<T>(*this, TypeOf<T>());
}

template bool FVariant::GetValue() const;
template float FVariant::GetValue() const;
template int32 FVariant::GetValue() const;
template FName FVariant::GetValue() const;
template FString FVariant::GetValue() const;

FArchive& operator<<(FArchive& archive, FVariant& variant)
{
	return archive << variant.Type << variant.Value;
}
