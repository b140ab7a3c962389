#pragma once

#include "CoreMinimal.h"
#include "Interface/PersistentGlobalIconId.h"
#include "Misc/Guid.h"
#include "UObject/ObjectPtr.h"
#include "BlueprintRecord.generated.h"

class UQPBlueprintCategory;
class UQPBlueprintSubCategory;

/** Version of a blueprint's config file, which stores an FBlueprintRecord */
struct VARNHOLT_API FBlueprintConfigVersion
{
	enum Type : uint32
	{
		InitialVersion = 0,
		/** Only files of this version contain an additional text, which is no longer used. */
		RetiredText = 1,
		RetiredText_Removed = 2,
		IconLibrary_Added = 3,
		LatestVersion = IconLibrary_Added,
	};
	static const FGuid GUID;
};

/** Name, icon and menu category of a blueprint. Players can edit them at any time. */
USTRUCT(BlueprintType)
struct FBlueprintRecord
{
	GENERATED_BODY()

	static constexpr int32 MaxDescriptionLength = 4000;

	UPROPERTY(SaveGame, BlueprintReadWrite)
	FString BlueprintName;
	UPROPERTY(SaveGame, BlueprintReadWrite)
	FString BlueprintDescription;
	UPROPERTY(SaveGame, BlueprintReadWrite)
	FPersistentGlobalIconId IconID;
	UPROPERTY(SaveGame, BlueprintReadWrite)
	FLinearColor Color = FLinearColor::Black;
	/** If null, the menu shows the blueprint in the default category. */
	UPROPERTY(NotReplicated, BlueprintReadWrite)
	TObjectPtr<UQPBlueprintCategory> Category;
	UPROPERTY(NotReplicated, BlueprintReadWrite)
	TObjectPtr<UQPBlueprintSubCategory> SubCategory;
	/** Index in the subcategory. An invalid index adds the blueprint at the end. */
	UPROPERTY(SaveGame, BlueprintReadWrite)
	int32 Priority = 0;
};

/** Subcategory in the form in which it is saved and sent to other computers */
USTRUCT()
struct FBlueprintSubCategoryRecord
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	FString SubCategoryName;
	UPROPERTY(SaveGame)
	float MenuPriority = 0;
	/** 1 for the default subcategory, which contains all blueprints that players have not assigned to another one */
	UPROPERTY(SaveGame)
	uint8 IsUndefined = 0;
	/** In menu order */
	UPROPERTY(SaveGame)
	TArray<FString> BlueprintNames;
};

/** Category in the form in which it is saved and sent to other computers */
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
