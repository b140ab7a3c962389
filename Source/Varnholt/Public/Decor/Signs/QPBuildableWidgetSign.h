#pragma once

#include "Decor/Signs/QPBuildableSignBase.h"
#include "Decor/Signs/QPPrefabSignData.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "Interface/QPIconDatabaseSubsystem.h"
#include "QPBuildableWidgetSign.generated.h"

class AQPSignSubsystem;
class UMaterialInterface;
class UMaterialInstanceDynamic;
class UTextureRenderTarget2D;
struct FPropertyTag;

// Saved data of a sign

USTRUCT()
struct VARNHOLT_API FPrefabTextElementSaveData
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	FString ElementName;
	UPROPERTY(SaveGame)
	FString Text;
};

USTRUCT()
struct VARNHOLT_API FPrefabIconElementSaveData
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	FString ElementName;
	/** Icon ID of AQPIconDatabaseSubsystem. It is only valid in this world. */
	UPROPERTY(SaveGame)
	int32 IconID = 0;
};

/** Icon of a sign in a blueprint. Unlike FPrefabIconElementSaveData, it can also be used in other worlds. */
USTRUCT()
struct VARNHOLT_API FGlobalPrefabIconElementSaveData
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	FString ElementName;
	UPROPERTY(SaveGame)
	FPersistentGlobalIconId IconID;
};

/** Reads the layout from older saves, in which it was stored as a reference to a class. */
USTRUCT()
struct VARNHOLT_API FQPSignPrefabLayoutWidgetConversionHelper
{
	GENERATED_BODY()

	bool SerializeFromMismatchedTag(const FPropertyTag& tag, FArchive& archive);

	UPROPERTY(SaveGame)
	TSoftClassPtr<UQPSignPrefabWidget> PrefabLayoutWidget;
};

template <>
struct TStructOpsTypeTraits<FQPSignPrefabLayoutWidgetConversionHelper>
	: TStructOpsTypeTraitsBase2<FQPSignPrefabLayoutWidgetConversionHelper>
{
	enum
	{
		WithSerializeFromMismatchedTag = true
	};
};

/**
 * A sign with texts, icons and colors.
 *
 * Only the version number of this content is replicated. When it changes, AQPSignSubsystem requests the new content, for nearby signs
 * first. Signs that look the same share one picture.
 */
UCLASS()
class VARNHOLT_API AQPBuildableWidgetSign : public AQPBuildableSignBase, public IQPSignificanceInterface
{
	GENERATED_BODY()
public:
	AQPBuildableWidgetSign();

	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void PreSaveGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PreSerializedToBlueprint() override;
	void PostSerializedToBlueprint() override;
	void PostSerializedFromBlueprint(bool isBlueprintWorld) override;

	/** On a client, false until the content has arrived. Otherwise, the player's first change would replace texts that are still unknown. */
	bool IsUseable_Implementation() const override
	{
		return Super::IsUseable_Implementation() && (HasAuthority() || mHasContent);
	}
	bool CanUseFactoryClipboard_Implementation() override { return true; }
	TSubclassOf<UQPFactoryClipboardSettings> GetClipboardSettingsClass_Implementation() override;
	TSubclassOf<UObject> GetClipboardMappingClass_Implementation() override;
	UQPFactoryClipboardSettings* CopySettings_Implementation() override;
	bool PasteSettings_Implementation(UQPFactoryClipboardSettings* settings) override;

	FVector2D GetSignDimensions_Implementation() const override { return FVector2D(mSignDrawSize.X, mSignDrawSize.Y); }
	TSubclassOf<UQPSignTypeDescriptor> GetSignTypeDescriptor_Implementation() const override { return mSignTypeDescriptor; }
	float GetSignificanceRange() override { return mGainSignificanceDistance; }

	/**
	 * Replaces the content, but keeps texts and icons that are missing in signData. On a client, also sends the change to the server.
	 *
	 * For content from players, call AcceptPlayersData first, because this function does not check it.
	 */
	UFUNCTION(BlueprintCallable)
	void SetPrefabSignData(FPrefabSignData& signData);
	UFUNCTION(BlueprintPure)
	void GetSignPrefabData(FPrefabSignData& out_signData) const;
	/** Removes texts and icons that players cannot choose for this type of sign. Needed because a client may send any data. */
	void AcceptPlayersData(FPrefabSignData& signData) const;

	// Picture (QPWidgetSignRendering.cpp)

	void UpdateSignElements(const FPrefabSignData& signData);
	static uint32 GenerateGUID(const FPrefabSignData& signData, const UClass* layout, const FVector2D& size);
	/** True if the sign only shows a glowing color. No picture is needed then. */
	static bool IsEmissiveOnly(const FPrefabSignData& signData, TSubclassOf<UQPSignPrefabWidget> layout);
	virtual float GetAdjustedEmissiveValue(int32 level) const;
	virtual void ConvertToEmissiveOnly(const FPrefabSignData& signData) const;
	virtual void SetupMaterialInstanceForProxyPlane(
		UMaterialInstanceDynamic* material, UTextureRenderTarget2D* renderTarget) const;
	/** Material behind texts and icons, or null. */
	UMaterialInterface* GetBackground(const FPrefabSignData& signData) const;
	/** ID of the sign's picture in AQPSignSubsystem. 0 for none. */
	uint32 GetCurrentSignGUID() const { return mCurrentSignGUID; }
	const UStaticMeshComponent* GetProxyPlane() const { return mSignProxyPlane; }

protected:
	void OnBuildEffectFinished() override;
	void OnBuildEffectActorFinished() override;
	UFUNCTION()
	void OnRep_SignDataDirty();

	/** Plane that shows the picture. */
	UPROPERTY(EditAnywhere)
	TObjectPtr<UStaticMeshComponent> mSignProxyPlane;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPSignTypeDescriptor> mSignTypeDescriptor;
	UPROPERTY(EditDefaultsOnly)
	float mGainSignificanceDistance = 10000.f;
	/** Material of the widget that shows the sign's texts and icons. This widget is rendered to a texture. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mWidgetMaterial;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mEmissiveOnlySignMaterial;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mDefaultSignMaterial;
	/** Size in pixels of the picture that shows the sign's texts and icons. */
	UPROPERTY(EditDefaultsOnly)
	FIntPoint mSignDrawSize;

private:
	friend class AQPSignSubsystem;

	/** Initializes the data as soon as the icon database and the sign subsystem exist on this client. */
	void WaitForClientSubsystemsToInitializeSignPrefabData();
	/** A new sign starts with the defaults of its type. */
	void InitializeSignPrefabData();
	void TakeDefaults();
	void TakeSavedElements();
	/** Called when the build effect has ended. */
	void ShowInNextTick();
	void ShowCurrentData();

	/** Prepares the sign's picture. The widget class `layout` draws it. Returns false if this widget cannot be created. */
	bool BuildPreset(AQPSignSubsystem& signs, const FPrefabSignData& signData, UClass* layout, uint32 guid);
	void SetupBackground(UMaterialInstanceDynamic& material, const FPrefabSignData& signData) const;
	static void DrawPreset(AQPSignSubsystem& signs, uint32 guid);

	UPROPERTY()
	TMap<FString, FString> mTextElementToDataMap;
	UPROPERTY()
	TMap<FString, int32> mIconElementToDataMap;
	UPROPERTY(SaveGame)
	TSoftClassPtr<UQPSignPrefabWidget> mSoftActivePrefabLayout;
	/** Layout in older saves. Newer saves contain mSoftActivePrefabLayout instead. */
	UPROPERTY(SaveGame)
	FQPSignPrefabLayoutWidgetConversionHelper mActivePrefabLayout;
	UPROPERTY(SaveGame)
	TArray<FPrefabTextElementSaveData> mPrefabTextElementSaveData;
	UPROPERTY(SaveGame)
	TArray<FPrefabIconElementSaveData> mPrefabIconElementSaveData;
	/** Icons of a sign in a blueprint. They are not saved as IDs, because each world has its own icon IDs. */
	UPROPERTY(SaveGame)
	TArray<FGlobalPrefabIconElementSaveData> mGlobalPrefabIconElementSaveData;
	UPROPERTY(SaveGame)
	FLinearColor mForegroundColor;
	UPROPERTY(SaveGame)
	FLinearColor mBackgroundColor;
	UPROPERTY(SaveGame)
	FLinearColor mAuxilaryColor;
	UPROPERTY(SaveGame)
	float mEmissive = 1.f;
	UPROPERTY(SaveGame)
	float mGlossiness = 0.f;
	/** Incremented with each change. An overflow does no harm, because clients only check whether the number has changed. */
	UPROPERTY(ReplicatedUsing = OnRep_SignDataDirty)
	uint8 mDataVersion = 0;

	uint32 mCurrentSignGUID = 0;
	/** Client: true once the server has sent the content. */
	bool mHasContent = false;

	// Set by AQPSignSubsystem

	/** Index of this sign in the list of all signs that show the same rendered picture. */
	int32 mIndexInOwners = INDEX_NONE;
	bool mIsDataPending = false;
	/** True if the player has changed the sign since this client requested its content. The server's answer is then outdated. */
	bool mIsEditedSinceRequest = false;
};
