#include "UObject/StructOnScope.h"

#include "HAL/Memory.h"
#include "Logging/LogMacros.h"

DEFINE_LOG_CATEGORY_STATIC(LogStructOnScope, Log, All);

namespace
{
	void* MakeValue(const UStruct* type)
	{
		void* const memory = FMemory::Malloc(type->GetStructureSize() ? type->GetStructureSize() : 1, type->GetMinAlignment());
		type->InitializeStruct(memory);
		return memory;
	}

	void EndValue(const UStruct* type, void* memory)
	{
		type->DestroyStruct(memory);
		FMemory::Free(memory);
	}
}

FStructOnScope::FStructOnScope(const UStruct* type)
{
	Initialize(type);
}

FStructOnScope::FStructOnScope(const UStruct* type, uint8* memory) : Struct(type), Memory(memory) {}

FStructOnScope::FStructOnScope(FStructOnScope&& other)
{
	*this = MoveTemp(other);
}

FStructOnScope& FStructOnScope::operator=(FStructOnScope&& other)
{
	if (this != &other)
	{
		FStructOnScope::Destroy();
		Struct = other.Struct;
		Package = other.Package;
		Memory = Exchange(other.Memory, nullptr);
		bOwnsMemory = Exchange(other.bOwnsMemory, false);
		other.Struct = nullptr;
		other.Package = nullptr;
	}
	return *this;
}

FStructOnScope::~FStructOnScope()
{
	FStructOnScope::Destroy();
}

void FStructOnScope::Initialize(const UStruct* type)
{
	FStructOnScope::Destroy();
	Struct = type;
	if (type)
	{
		Memory = static_cast<uint8*>(MakeValue(type));
		bOwnsMemory = true;
	}
}

void FStructOnScope::Destroy()
{
	if (bOwnsMemory)
	{
		// If the type no longer exists, its destructor cannot be called. Memory that the value itself allocated is then leaked.
		if (const UStruct* const type = Struct.Get(true))
		{
			type->DestroyStruct(Memory);
		}
		FMemory::Free(Memory);
	}
	Memory = nullptr;
	bOwnsMemory = false;
	Struct = nullptr;
}

FStructValue& FStructValue::operator=(const FStructValue& other)
{
	if (this != &other)
	{
		Reset();
		if (other.Struct)
		{
			Initialize(other.Struct, other.Memory);
		}
	}
	return *this;
}

FStructValue& FStructValue::operator=(FStructValue&& other)
{
	if (this != &other)
	{
		Reset();
		Struct = Exchange(other.Struct, nullptr);
		Memory = Exchange(other.Memory, nullptr);
	}
	return *this;
}

void FStructValue::Reset()
{
	if (Struct)
	{
		EndValue(Exchange(Struct, nullptr), Exchange(Memory, nullptr));
	}
}

void FStructValue::Initialize(const UScriptStruct* type, const void* source)
{
	// Creates the new value before the old one is destroyed, because `source` may be the old value.
	void* const memory = MakeValue(type);
	if (source)
	{
		type->CopyScriptStruct(memory, source);
	}
	Reset();
	Struct = type;
	Memory = memory;
}

void* FStructValue::CastTo(const UScriptStruct* type) const
{
	return Struct && Struct->IsChildOf(type) ? Memory : nullptr;
}

void* FStructValue::CastToChecked(const UScriptStruct* type) const
{
	void* const value = CastTo(type);
	if (UNLIKELY(!value))
	{
		if (Struct)
		{
			UE_LOG(LogStructOnScope, Fatal, TEXT("Cast of %s to %s failed"), *Struct->GetName(), *type->GetName());
		}
		UE_LOG(LogStructOnScope, Fatal, TEXT("Cast of nullptr to %s failed"), *type->GetName());
	}
	return value;
}
