#pragma once

#include "CoreMinimal.h"
#include "Math/IntVector.h"
#include "Misc/Guid.h"
#include "Saving/ObjectReferenceDisc.h"
#include "Templates/SubclassOf.h"
#include "BlueprintHeader.generated.h"

class UQPItemDescriptor;
class UQPRecipe;

/** Item and amount in the cost of a blueprint */
USTRUCT()
struct VARNHOLT_API FBlueprintItemAmount
{
	GENERATED_BODY()

	friend VARNHOLT_API FArchive& operator<<(FArchive& archive, FBlueprintItemAmount& amount);

	/** Null if the item no longer exists */
	UPROPERTY(SaveGame)
	TSubclassOf<UQPItemDescriptor> ItemClass;
	UPROPERTY(SaveGame)
	int32 Amount = 0;
};

/** Header of a blueprint file: version, size, cost and recipes. The data of the buildings follows. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FBlueprintHeader
{
	GENERATED_BODY()

	/** Version of the header format. Written first, so that older files stay readable. */
	enum EVersion : uint32
	{
		InitialVersion = 0,
		Cost_Added = 1,
		Recipes_Added = 2,
		LatestVersion = Recipes_Added,
	};
	/** Key under which an archive provides the header version. The key itself is not written to the file. */
	static const FGuid GUID;

	bool IsValid() const { return !BlueprintName.IsEmpty(); }

	UPROPERTY()
	int32 SaveVersion = 0;
	UPROPERTY()
	int32 BuildVersion = 0;
	/** Not stored in the blueprint's files, because the file names already contain this name. */
	UPROPERTY(BlueprintReadOnly)
	FString BlueprintName;
	/** Size of the blueprint designer building in which the blueprint was made, in cells */
	UPROPERTY()
	FIntVector Dimensions = FIntVector(0, 0, 0);
	UPROPERTY()
	TArray<FBlueprintItemAmount> Cost;
	/** Recipes of the buildings, without duplicates. Recipes that no longer exist are null. */
	UPROPERTY()
	TArray<TSubclassOf<UQPRecipe>> Recipes;
	/** Recipes in the form in which the file stores them, as references */
	TArray<FObjectReferenceDisc> RecipeObjectRefs;
};

/** Complete contents of a blueprint file */
USTRUCT()
struct FBlueprintSaveData
{
	GENERATED_BODY()

	UPROPERTY()
	FBlueprintHeader Header;
	/** Table of the objects and their transforms. See Saving/BlueprintArchiveProxies.h. */
	TArray<uint8> TOCBlob;
	/** Properties of the objects in TOCBlob */
	TArray<uint8> DataBlob;
};
