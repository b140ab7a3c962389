#pragma once

#include "CoreMinimal.h"
#include "UObject/StructOnScope.h"
#include "QPDynamicStruct.generated.h"

/**
 * Holds a value of any reflected struct type, or nothing. Items store their state in it, for example the fuel in a tool.
 *
 * Copying copies the value, moving transfers it. Objects that the value refers to are not kept alive.
 */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPDynamicStruct
{
	GENERATED_BODY()
public:
	FQPDynamicStruct() = default;
	/** Copies the source. Creates a default value if the source is null. */
	FQPDynamicStruct(const UScriptStruct* type, const void* source) { InitializeAsRaw(type, source); }

	/** Null while there is no value. */
	const UScriptStruct* GetStruct() const { return mValue.GetStruct(); }
	const void* GetStructValueRaw() const { return mValue.GetMemory(); }
	void* GetStructValueRaw() { return mValue.GetMemory(); }
	bool IsValid() const { return mValue.IsValid(); }

	/** Replaces the value by a copy. A null source creates a default value. A null type removes the value. */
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
