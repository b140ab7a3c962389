#pragma once

#include "Engine/DataAsset.h"
#include "Internationalization/Text.h"
#include "UObject/SoftObjectPtr.h"
#include "QPIconLibrary.generated.h"

class UQPItemDescriptor;

UENUM(BlueprintType)
enum class EIconType : uint8
{
	ESIT_Building,
	ESIT_Part,
	ESIT_Equipment,
	ESIT_Monochrome,
	/** What signs are made of. */
	ESIT_Material,
	ESIT_Custom,
	ESIT_MapStamp,
	/** Listed nowhere. */
	ESIT_None
};

/** A picture that players can choose for signs, map markers and blueprints. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FIconData
{
	GENERATED_BODY()

	/** Within its library, from 1 on. AQPIconDatabaseSubsystem hands out copies with the number that the whole world uses. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	int32 ID = INDEX_NONE;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TSoftObjectPtr<UObject> Texture;
	/** The item that it stands for. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TSoftClassPtr<UQPItemDescriptor> ItemDescriptor;
	/** It goes by its own name, not by that of the item. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool DisplayNameOverride = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FText IconName;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	EIconType IconType = EIconType::ESIT_None;
	/** Nobody can choose it any more. Whoever has it keeps it. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool Hidden = false;
	/** Found by its name only. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool SearchOnly = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool Animated = false;
};

/**
 * The icons of the game, or of a piece of content that was added to it.
 *
 * Signs and saves name an icon by its library and its number there, so numbers are for ever: icons are added and hidden, never removed.
 * Authors draw up four lists by hand; `CompileIconDatabase` merges them and the icons of all items into the one that the game reads.
 */
UCLASS(BlueprintType, Config = Game)
class VARNHOLT_API UQPIconLibrary : public UPrimaryDataAsset
{
	GENERATED_BODY()
public:
	// For authors.

	/** Answers with what it has found. */
	UFUNCTION(BlueprintCallable)
	FString CompileIconDatabase();
	/** All numbers begin anew: what was saved before shows other icons. Hence the word that has to be typed. */
	UFUNCTION(BlueprintCallable)
	FString ClearIconDatabase(const FString& password);

	const TArray<FIconData>& GetIconData() const { return mIconData; }

	// One icon.

	UFUNCTION(BlueprintPure)
	static int32 GetIDFromIconData(const FIconData& iconData) { return iconData.ID; }
	UFUNCTION(BlueprintPure)
	static EIconType GetIconTypeFromIconData(const FIconData& iconData) { return iconData.IconType; }
	UFUNCTION(BlueprintPure)
	static bool GetIsAnimatedFromIconData(const FIconData& iconData) { return iconData.Animated; }
	/** A texture, or the material of a sign. Loads it. */
	UFUNCTION(BlueprintPure)
	static UObject* GetTextureFromIconData(const FIconData& iconData) { return iconData.Texture.LoadSynchronous(); }
	UFUNCTION(BlueprintPure)
	static FText GetIconNameFromIconData(const FIconData& iconData);

	// Of the world's database. Nothing happens without one.

	UFUNCTION(BlueprintCallable)
	static void GetAllIconDataForType(
		UObject* worldContext, EIconType iconType, bool includeHidden, TArray<FIconData>& out_iconData);
	UFUNCTION(BlueprintCallable)
	static void GetIconDataForIconID(UObject* worldContext, int32 iconID, FIconData& out_iconData);

protected:
	UPROPERTY(EditAnywhere)
	TArray<FIconData> mIconData;
	UPROPERTY(EditAnywhere)
	TArray<FIconData> mMonochromeIconData;
	UPROPERTY(EditAnywhere)
	TArray<FIconData> mCustomIconData;
	UPROPERTY(EditAnywhere)
	TArray<FIconData> mMaterialIconData;
	UPROPERTY(EditAnywhere)
	TArray<FIconData> mMapStampIconData;
	UPROPERTY(Config)
	FString mClearConfirmation = TEXT("WIPEICONSNOW");

private:
	/** The icons of all items that the recipes of this library's own content take and make. */
	void GatherItemIcons(TArray<FIconData>& out_buildings, TArray<FIconData>& out_equipment, TArray<FIconData>& out_parts) const;
	/** Answers how many were new. */
	int32 MergeItemIcons(const TArray<FIconData>& icons);
	int32 MergeAuthoredIcons(const TArray<FIconData>& icons, EIconType type);
	/** Null when there is none yet, or when the picture is not in memory. */
	FIconData* FindMerged(const FIconData& icon, bool& out_isUsable);
	void AddIcon(FIconData icon);
	/** Those whose items are gone. */
	int32 HideStaleIcons();
};
