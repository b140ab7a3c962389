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
	/** Background of a sign. */
	ESIT_Material,
	ESIT_Custom,
	ESIT_MapStamp,
	/** No type. Such icons are not offered to players. */
	ESIT_None
};

/** A picture that players can choose for signs, map markers and blueprints. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FIconData
{
	GENERATED_BODY()

	/** ID inside the library, starting at 1. AQPIconDatabaseSubsystem returns copies that hold the global ID instead. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	int32 ID = INDEX_NONE;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TSoftObjectPtr<UObject> Texture;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TSoftClassPtr<UQPItemDescriptor> ItemDescriptor;
	/** True to show IconName. False to show the name of the item. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool DisplayNameOverride = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FText IconName;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	EIconType IconType = EIconType::ESIT_None;
	/** True if players can no longer choose the icon. Signs and markers that already use the icon still show it. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool Hidden = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool SearchOnly = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool Animated = false;
};

/**
 * The icons of the game, or of additional content.
 *
 * Signs and saves refer to icons by ID, so icons are never removed and IDs never change. CompileIconDatabase merges the lists of the
 * authors and the icons of all items into mIconData.
 */
UCLASS(BlueprintType, Config = Game)
class VARNHOLT_API UQPIconLibrary : public UPrimaryDataAsset
{
	GENERATED_BODY()
public:
	// Functions for the authors of an icon library

	/** Merges the icons of all items and of the lists that were filled by hand into mIconData. Returns a report. */
	UFUNCTION(BlueprintCallable)
	FString CompileIconDatabase();
	/** Removes all icons. Existing saves will then show other icons, because IDs start again at 1. The password prevents accidents. */
	UFUNCTION(BlueprintCallable)
	FString ClearIconDatabase(const FString& password);

	const TArray<FIconData>& GetIconData() const { return mIconData; }

	// Properties of an icon

	UFUNCTION(BlueprintPure)
	static int32 GetIDFromIconData(const FIconData& iconData) { return iconData.ID; }
	UFUNCTION(BlueprintPure)
	static EIconType GetIconTypeFromIconData(const FIconData& iconData) { return iconData.IconType; }
	UFUNCTION(BlueprintPure)
	static bool GetIsAnimatedFromIconData(const FIconData& iconData) { return iconData.Animated; }
	/** Loads and returns the icon's texture or sign material. */
	UFUNCTION(BlueprintPure)
	static UObject* GetTextureFromIconData(const FIconData& iconData) { return iconData.Texture.LoadSynchronous(); }
	UFUNCTION(BlueprintPure)
	static FText GetIconNameFromIconData(const FIconData& iconData);

	// Icons from the database of the world. These do nothing if there is no database.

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
	/** Collects the icons of all items that schematics unlock. Ignores schematics outside the mount point of this library. */
	void GatherItemIcons(TArray<FIconData>& out_buildings, TArray<FIconData>& out_equipment, TArray<FIconData>& out_parts) const;
	/** Adds icons to mIconData, or updates existing ones. Returns the number of new icons. */
	int32 MergeItemIcons(const TArray<FIconData>& icons);
	int32 MergeAuthoredIcons(const TArray<FIconData>& icons, EIconType type);
	/** Returns the icon in mIconData with the same texture, or null. out_isUsable is false if the texture is not loaded. */
	FIconData* FindMerged(const FIconData& icon, bool& out_isUsable);
	void AddIcon(FIconData icon);
	/** Hides icons whose item class no longer exists. Returns their number. */
	int32 HideStaleIcons();
};
