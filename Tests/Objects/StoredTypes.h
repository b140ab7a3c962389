#pragma once

#include "Containers/EnumAsByte.h"
#include "Containers/Map.h"
#include "Containers/Set.h"
#include "Internationalization/Text.h"
#include "Math/Box.h"
#include "Math/IntVector.h"
#include "Math/Transform.h"
#include "Serialization/Archive.h"
#include "Templates/SubclassOf.h"
#include "UObject/ObjectGlobals.h"
#include "UObject/PropertyTag.h"
#include "UObject/SoftObjectPtr.h"
#include "UObject/StructOps.h"
#include "StoredTypes.generated.h"

// Members of all types that saved games contain

UENUM()
enum class EStoredKind : uint8
{
	None,
	Belt,
	Pipe,
};

USTRUCT()
struct FStoredItem
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	FString Label;
	UPROPERTY(SaveGame)
	TMap<FName, int32> Amounts;
	UPROPERTY()
	int32 Unsaved = 0;
};

/** Writes one float to saved games, and nothing to other archives. */
USTRUCT()
struct FStoredFluid
{
	GENERATED_BODY()

	UPROPERTY()
	float Content = 0;
	float Pressure = 0;

	bool Serialize(FArchive& archive)
	{
		if (archive.IsSaveGame())
		{
			archive << Content;
		}
		return true;
	}
};
template <>
struct TStructOpsTypeTraits<FStoredFluid> : TStructOpsTypeTraitsBase2<FStoredFluid>
{
	enum
	{
		WithSerializer = true
	};
};

/** A soft reference. Also reads older data, which contains a plain object reference instead. */
USTRUCT()
struct FStoredSoftly
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	FSoftObjectPath Path;

	bool SerializeFromMismatchedTag(const FPropertyTag& tag, FArchive& archive);
};
template <>
struct TStructOpsTypeTraits<FStoredSoftly> : TStructOpsTypeTraitsBase2<FStoredSoftly>
{
	enum
	{
		WithSerializeFromMismatchedTag = true
	};
};

UCLASS()
class UStored : public UObject
{
	GENERATED_BODY()
public:
	UPROPERTY(SaveGame)
	uint8 bOn : 1;
	UPROPERTY(SaveGame)
	uint8 bOff : 1;
	UPROPERTY(SaveGame)
	int64 Large = 0;
	UPROPERTY(SaveGame)
	double Fraction = 0;
	UPROPERTY(SaveGame)
	EStoredKind Kind = EStoredKind::None;
	UPROPERTY(SaveGame)
	FText Words;
	UPROPERTY(SaveGame)
	FTransform Place;
	UPROPERTY(SaveGame)
	FBox Bounds = FBox(ForceInit);
	UPROPERTY(SaveGame)
	int32 Slots[3] = {};
	UPROPERTY(SaveGame)
	TArray<FStoredItem> Items;
	UPROPERTY(SaveGame)
	FStoredFluid Fluid;
	UPROPERTY(SaveGame)
	TObjectPtr<UObject> Owner;
	UPROPERTY(SaveGame)
	TSubclassOf<UObject> Type;
	UPROPERTY(SaveGame)
	TMap<TObjectPtr<UObject>, int32> ByObject;
	UPROPERTY(SaveGame)
	TMap<FIntVector, FString> Cells;
	UPROPERTY(SaveGame)
	TSet<FVector> Points;
	UPROPERTY(SaveGame)
	TSoftObjectPtr<UObject> Soft;
	UPROPERTY(SaveGame)
	TWeakObjectPtr<UObject> Weak;

	UPROPERTY()
	int32 Plain = 0;
	UPROPERTY(Transient, SaveGame)
	int32 Passing = 0;

	UStored() { bOn = bOff = false; }
	/** Creates an object with a value in every member. Its references point to `friendly`. */
	static UStored* MakeFull(UObject* friendly);
};

/** The same class years later: some members were removed, added, or have another type. */
UCLASS()
class UStoredLater : public UObject
{
	GENERATED_BODY()
public:
	UPROPERTY(SaveGame)
	FString Fresh = TEXT("kept");
	UPROPERTY(SaveGame)
	FStoredSoftly Owner;
	UPROPERTY(SaveGame)
	float Large = 2.5f;
	/** The elements had 32 bits before. */
	UPROPERTY(SaveGame)
	int64 Slots[2] = {};
	UPROPERTY(SaveGame)
	TArray<FString> Items;
	UPROPERTY(SaveGame)
	double Fraction = 0;
};

// A struct in arrays, before and after a release. FEarlierWriter in PropertySerializationTest.cpp writes the first one under the names of
// the second.

USTRUCT()
struct FEarlierStoredGauge
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	int32 Level = 0;
};

/** Later version of FEarlierStoredGauge, with its own serializer. */
USTRUCT()
struct FStoredGauge
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	int32 Level = 0;

	bool Serialize(FArchive& archive)
	{
		archive << Level;
		return true;
	}
};
template <>
struct TStructOpsTypeTraits<FStoredGauge> : TStructOpsTypeTraitsBase2<FStoredGauge>
{
	enum
	{
		WithSerializer = true
	};
};

USTRUCT()
struct FEarlierStoredStack
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	TObjectPtr<UObject> Owner;
	UPROPERTY(SaveGame)
	TArray<FStoredItem> Gone;
	UPROPERTY(SaveGame)
	int32 Amount = 0;
	UPROPERTY(SaveGame)
	FEarlierStoredGauge Gauge;
	UPROPERTY(SaveGame)
	uint8 Sizes[2] = {};
	UPROPERTY(SaveGame)
	FStoredItem Item;
};

USTRUCT()
struct FStoredStack
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	FStoredItem Item;
	UPROPERTY(SaveGame)
	int32 Sizes[2] = {};
	UPROPERTY(SaveGame)
	FStoredGauge Gauge;
	UPROPERTY(SaveGame)
	float Amount = 2.5f;
	UPROPERTY(SaveGame)
	FString Fresh = TEXT("kept");
	UPROPERTY(SaveGame)
	FStoredSoftly Owner;
};

/** Has no saved members. */
USTRUCT()
struct FStoredBlank
{
	GENERATED_BODY()

	UPROPERTY()
	int32 Unsaved = 0;
};

UCLASS()
class UEarlierStoredStacks : public UObject
{
	GENERATED_BODY()
public:
	UPROPERTY(SaveGame)
	TArray<FEarlierStoredStack> Stacks;
	UPROPERTY(SaveGame)
	TArray<FStoredBlank> Blanks;
	UPROPERTY(SaveGame)
	int32 Last = 0;
};

UCLASS()
class UStoredStacks : public UObject
{
	GENERATED_BODY()
public:
	UPROPERTY(SaveGame)
	TArray<FStoredStack> Stacks;
	UPROPERTY(SaveGame)
	TArray<FStoredBlank> Blanks;
	UPROPERTY(SaveGame)
	int32 Last = 0;
};
