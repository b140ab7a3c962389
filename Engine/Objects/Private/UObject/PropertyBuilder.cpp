#include "HAL/Memory.h"
#include "UObject/Property.h"
#include "UObject/TypeBuilder.h"

namespace
{
	template <typename Type>
	Type& GetDetail(const FPropertyTable& table)
	{
		return *static_cast<Type*>(const_cast<void*>(table.Detail));
	}

	/** Creates the property that reads and writes the values of an enum as numbers. */
	FNumericProperty* MakeUnderlyingProperty(const UEnum* type)
	{
		switch (type->GetValueSize() * (type->IsSigned() ? -1 : 1))
		{
		case 2:
			return new FUInt16Property;
		case 4:
			return new FUInt32Property;
		case 8:
			return new FUInt64Property;
		case -1:
			return new FInt8Property;
		case -2:
			return new FInt16Property;
		case -4:
			return new FIntProperty;
		case -8:
			return new FInt64Property;
		default:
			return new FByteProperty;
		}
	}
}

FProperty* FPropertyBuilder::Build(const FPropertyTable*& table) const
{
	const FPropertyTable& own = *table++;
	FProperty* const made = Make(own, table);
	made->Name = FName(own.Name);
	made->AuthoredName = own.Name;
	made->Owner = Owner;
	made->ArrayDim = own.ArrayDim;
	made->PropertyFlags |= own.Flags;
	if (own.Type != EPropertyType::Bit)
	{
		made->Offset = own.Offset;
	}
	if (own.RepNotify)
	{
		made->RepNotifyFunc = FName(own.RepNotify);
	}
	return made;
}

FProperty* FPropertyBuilder::Make(const FPropertyTable& table, const FPropertyTable*& next) const
{
	const auto getClass = [&table] { return FTypeBuilder::Begin(GetDetail<FReflectedClass>(table)); };
	switch (table.Type)
	{
	case EPropertyType::Bool:
		return new FBoolProperty;
	case EPropertyType::Bit:
	{
		FBoolProperty* const made = new FBoolProperty;
		FindBit(table.Offset, made->Offset, made->FieldMask);
		return made;
	}
	case EPropertyType::Int8:
		return new FInt8Property;
	case EPropertyType::Int16:
		return new FInt16Property;
	case EPropertyType::Int:
		return new FIntProperty;
	case EPropertyType::Int64:
		return new FInt64Property;
	case EPropertyType::Byte:
	{
		FByteProperty* const made = new FByteProperty;
		made->Enum = table.Detail ? FTypeBuilder::Begin(GetDetail<FReflectedEnum>(table)) : nullptr;
		return made;
	}
	case EPropertyType::UInt16:
		return new FUInt16Property;
	case EPropertyType::UInt32:
		return new FUInt32Property;
	case EPropertyType::UInt64:
		return new FUInt64Property;
	case EPropertyType::Float:
		return new FFloatProperty;
	case EPropertyType::Double:
		return new FDoubleProperty;
	case EPropertyType::Enum:
	{
		UEnum* const type = FTypeBuilder::Begin(GetDetail<FReflectedEnum>(table));
		return new FEnumProperty(type, MakeUnderlyingProperty(type));
	}
	case EPropertyType::Name:
		return new FNameProperty;
	case EPropertyType::Str:
		return new FStrProperty;
	case EPropertyType::Text:
		return new FTextProperty;
	case EPropertyType::Struct:
		return new FStructProperty(FTypeBuilder::BeginValue(GetDetail<FReflectedStruct>(table)));
	case EPropertyType::Object:
		return new FObjectProperty(getClass());
	case EPropertyType::Class:
		return new FClassProperty(getClass());
	case EPropertyType::WeakObject:
		return new FWeakObjectProperty(getClass());
	case EPropertyType::SoftObject:
		return new FSoftObjectProperty(getClass());
	case EPropertyType::SoftClass:
		return new FSoftClassProperty(getClass());
	case EPropertyType::Interface:
		return new FInterfaceProperty(getClass());
	case EPropertyType::Array:
		return new FArrayProperty(Build(next));
	case EPropertyType::Map:
	{
		FProperty* const key = Build(next);
		FProperty* const value = Build(next);
		return new FMapProperty(key, value, GetDetail<const FContainerOps>(table));
	}
	case EPropertyType::Set:
		return new FSetProperty(Build(next), GetDetail<const FContainerOps>(table));
	case EPropertyType::Delegate:
		return new FDelegateProperty;
	case EPropertyType::MulticastDelegate:
		return new FMulticastDelegateProperty;
	}
	checkNoEntry();
}

void FPropertyBuilder::FindBit(int32 bit, int32& outOffset, uint8& outMask) const
{
	// C++ cannot tell the position of a bit field. So this function sets the bit in empty memory, and searches for it.
	const int32 size = Owner->PropertiesSize;
	uint8* const memory = static_cast<uint8*>(FMemory::Malloc(size, Owner->MinAlignment));
	FMemory::Memzero(memory, size);
	SetBit(memory, bit);
	outOffset = 0;
	while (!memory[outOffset])
	{
		++outOffset;
	}
	outMask = memory[outOffset];
	FMemory::Free(memory);
}
