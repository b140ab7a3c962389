#pragma once

#include "CoreMinimal.h"
#include "UObject/StructOnScope.h"
#include "QPDynamicStruct.generated.h"

/**
 * Owns a value of any reflected struct, or nothing. Items keep their state in one: what is left in a tool, what a box plays.
 *
 * Copies copy the value, moves hand it over. Objects that the value refers to are not kept alive.
 */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPDynamicStruct
{
	GENERATED_BODY()
public:
	FQPDynamicStruct() = default;
	/** A copy of the source, or a default value without one. */
	FQPDynamicStruct(const UScriptStruct* type, const void* source) { InitializeAsRaw(type, source); }

	/** Null while empty. */
	const UScriptStruct* GetStruct() const { return mValue.GetStruct(); }
	const void* GetStructValueRaw() const { return mValue.GetMemory(); }
	void* GetStructValueRaw() { return mValue.GetMemory(); }
	bool IsValid() const { return mValue.IsValid(); }

	/** Drops the old value. Without a type the holder stays empty, without a source the new value is a default one. */
	void InitializeAsRaw(const UScriptStruct* type, const void* source);
	void Destroy() { mValue.Reset(); }

	FString ToString() const;

	bool Serialize(FArchive& archive);
	bool Identical(const FQPDynamicStruct* other, uint32 portFlags) const;
	void AddStructReferencedObjects(FReferenceCollector& collector);

private:
	bool Load(FArchive& archive);
	void Save(FArchive& archive);

	FStructValue mValue;
};

template <>
struct TStructOpsTypeTraits<FQPDynamicStruct> : TStructOpsTypeTraitsBase2<FQPDynamicStruct>
{
	enum
	{
		WithSerializer = true,
		WithIdentical = true,
		WithAddStructReferencedObjects = true
	};
};
