#pragma once

#include "CoreMinimal.h"
#include "Interface/PersistentGlobalIconId.h"
#include "Misc/Guid.h"
#include "UObject/ObjectPtr.h"
#include "BlueprintRecord.generated.h"

class UQPBlueprintCategory;
class UQPBlueprintSubCategory;

/** Under which archives know the version of a blueprint's second file, the one that holds its record. */
struct VARNHOLT_API FBlueprintConfigVersion
{
	enum Type : uint32
	{
		InitialVersion = 0,
		/** Had a text more. */
		RetiredText = 1,
		RetiredText_Removed = 2,
		IconLibrary_Added = 3,
		LatestVersion = IconLibrary_Added,
	};
	static const FGuid GUID;
};

/** What players change about a blueprint without building anything. */
USTRUCT(BlueprintType)
struct FBlueprintRecord
{
	GENERATED_BODY()

	/** Players write whole stories about what they built, but not more than that. */
	static constexpr int32 MaxDescriptionLength = 4000;

	UPROPERTY(SaveGame, BlueprintReadWrite)
	FString BlueprintName;
	UPROPERTY(SaveGame, BlueprintReadWrite)
	FString BlueprintDescription;
	UPROPERTY(SaveGame, BlueprintReadWrite)
	FPersistentGlobalIconId IconID;
	UPROPERTY(SaveGame, BlueprintReadWrite)
	FLinearColor Color = FLinearColor::Black;
	/** Where menus shall list it; null for among those without a place. */
	UPROPERTY(NotReplicated, BlueprintReadWrite)
	TObjectPtr<UQPBlueprintCategory> Category;
	UPROPERTY(NotReplicated, BlueprintReadWrite)
	TObjectPtr<UQPBlueprintSubCategory> SubCategory;
	/** Its place there. Beyond the last one: behind it. */
	UPROPERTY(SaveGame, BlueprintReadWrite)
	int32 Priority = 0;
};

/** A sub-category as saves and messages have it. */
USTRUCT()
struct FBlueprintSubCategoryRecord
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	FString SubCategoryName;
	UPROPERTY(SaveGame)
	float MenuPriority = 0;
	/** Holds what has no place of its own. */
	UPROPERTY(SaveGame)
	uint8 IsUndefined = 0;
	/** In the order of the menu. */
	UPROPERTY(SaveGame)
	TArray<FString> BlueprintNames;
};

/** A category as saves and messages have it. */
USTRUCT()
struct FBlueprintCategoryRecord
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	FString CategoryName;
	UPROPERTY(SaveGame)
	int32 IconID = INDEX_NONE;
	UPROPERTY(SaveGame)
	float MenuPriority = 0;
	UPROPERTY(SaveGame)
	bool IsUndefined = false;
	UPROPERTY(SaveGame)
	TArray<FBlueprintSubCategoryRecord> SubCategoryRecords;
};
