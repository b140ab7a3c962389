#pragma once

#include "CoreMinimal.h"
#include "Math/IntVector.h"
#include "Misc/Guid.h"
#include "Saving/ObjectReferenceDisc.h"
#include "Templates/SubclassOf.h"
#include "BlueprintHeader.generated.h"

class UQPItemDescriptor;
class UQPRecipe;

/** Part of what a blueprint costs. */
USTRUCT()
struct VARNHOLT_API FBlueprintItemAmount
{
	GENERATED_BODY()

	friend VARNHOLT_API FArchive& operator<<(FArchive& archive, FBlueprintItemAmount& amount);

	/** Null for an item that is no more. */
	UPROPERTY(SaveGame)
	TSubclassOf<UQPItemDescriptor> ItemClass;
	UPROPERTY(SaveGame)
	int32 Amount = 0;
};

/** What a blueprint's file says before its buildings: what it takes to build it. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FBlueprintHeader
{
	GENERATED_BODY()

	/** Of the header in the file. Its number stands in front, so that older files stay readable. */
	enum EVersion : uint32
	{
		InitialVersion = 0,
		Cost_Added = 1,
		Recipes_Added = 2,
		LatestVersion = Recipes_Added,
	};
	/** Under which archives know that version. Not in the file. */
	static const FGuid GUID;

	/** A blueprint without a name is none. */
	bool IsValid() const { return !BlueprintName.IsEmpty(); }

	UPROPERTY()
	int32 SaveVersion = 0;
	UPROPERTY()
	int32 BuildVersion = 0;
	/** Also the name of its files, which do not hold it. */
	UPROPERTY(BlueprintReadOnly)
	FString BlueprintName;
	/** Of the room in which it was drawn, in cells. */
	UPROPERTY()
	FIntVector Dimensions = FIntVector(0, 0, 0);
	UPROPERTY()
	TArray<FBlueprintItemAmount> Cost;
	/** Those of its buildings, each once. Null for one that is no more. */
	UPROPERTY()
	TArray<TSubclassOf<UQPRecipe>> Recipes;
	/** The same as the file has them. */
	TArray<FObjectReferenceDisc> RecipeObjectRefs;
};

/** A blueprint with all that its file holds. */
USTRUCT()
struct FBlueprintSaveData
{
	GENERATED_BODY()

	UPROPERTY()
	FBlueprintHeader Header;
	/** Which objects there are, and where. See Saving/BlueprintArchiveProxies.h. */
	TArray<uint8> TOCBlob;
	/** What is known of each of them. */
	TArray<uint8> DataBlob;
};
