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

// How a sign is saved.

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
	/** Of this world. */
	UPROPERTY(SaveGame)
	int32 IconID = 0;
};

/** For blueprints, which go to other worlds. */
USTRUCT()
struct VARNHOLT_API FGlobalPrefabIconElementSaveData
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	FString ElementName;
	UPROPERTY(SaveGame)
	FPersistentGlobalIconId IconID;
};

/** Reads the layout of older saves, which had the class itself. */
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
 * A sign with texts, icons and colours.
 *
 * What it shows is not replicated: a number tells clients that there is something new, and AQPSignSubsystem fetches it for those near
 * the player first. Signs that look the same share one picture.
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

	bool CanUseFactoryClipboard_Implementation() override { return true; }
	TSubclassOf<UQPFactoryClipboardSettings> GetClipboardSettingsClass_Implementation() override;
	TSubclassOf<UObject> GetClipboardMappingClass_Implementation() override;
	UQPFactoryClipboardSettings* CopySettings_Implementation() override;
	bool PasteSettings_Implementation(UQPFactoryClipboardSettings* settings) override;

	FVector2D GetSignDimensions_Implementation() const override { return FVector2D(mSignDrawSize.X, mSignDrawSize.Y); }
	TSubclassOf<UQPSignTypeDescriptor> GetSignTypeDescriptor_Implementation() const override { return mSignTypeDescriptor; }
	float GetSignificanceRange() override { return mGainSignificanceDistance; }

	// What it shows.

	/**
	 * Texts and icons that the data does not name stay as they are. On a client, the server hears of it and has the last word.
	 * Whoever calls it may show anything; `AcceptPlayersData` sorts out what players may.
	 */
	UFUNCTION(BlueprintCallable)
	void SetPrefabSignData(FPrefabSignData& signData);
	UFUNCTION(BlueprintPure)
	void GetSignPrefabData(FPrefabSignData& out_signData) const;
	/** Leaves only what the sign's window offers. */
	void AcceptPlayersData(FPrefabSignData& signData) const;

	// Its picture (QPWidgetSignRendering.cpp).

	void UpdateSignElements(const FPrefabSignData& signData);
	static uint32 GenerateGUID(const FPrefabSignData& signData, const UClass* layout, const FVector2D& size);
	/** Only a colour that glows: it needs no picture. */
	static bool IsEmissiveOnly(const FPrefabSignData& signData, TSubclassOf<UQPSignPrefabWidget> layout);
	virtual float GetAdjustedEmissiveValue(int32 level) const;
	virtual void ConvertToEmissiveOnly(const FPrefabSignData& signData) const;
	virtual void SetupMaterialInstanceForProxyPlane(
		UMaterialInstanceDynamic* material, UTextureRenderTarget2D* renderTarget) const;
	/** The material behind everything else, or null. */
	UMaterialInterface* GetBackground(const FPrefabSignData& signData) const;
	/** By it the subsystem knows the picture; 0 for none. */
	uint32 GetCurrentSignGUID() const { return mCurrentSignGUID; }
	const UStaticMeshComponent* GetProxyPlane() const { return mSignProxyPlane; }

protected:
	void OnBuildEffectFinished() override;
	void OnBuildEffectActorFinished() override;
	UFUNCTION()
	void OnRep_SignDataDirty();

	/** Shows the picture. */
	UPROPERTY(EditAnywhere)
	TObjectPtr<UStaticMeshComponent> mSignProxyPlane;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPSignTypeDescriptor> mSignTypeDescriptor;
	UPROPERTY(EditDefaultsOnly)
	float mGainSignificanceDistance = 10000.f;
	/** Of the widget that the picture is taken of. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mWidgetMaterial;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mEmissiveOnlySignMaterial;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mDefaultSignMaterial;
	/** Pixels. */
	UPROPERTY(EditDefaultsOnly)
	FIntPoint mSignDrawSize;

private:
	friend class AQPSignSubsystem;

	/** On a client, once it knows the icons, and whom to ask for what the sign shows. */
	void WaitForClientSubsystemsToInitializeSignPrefabData();
	/** A new sign shows what its type says. */
	void InitializeSignPrefabData();
	void TakeDefaults();
	void TakeSavedElements();
	/** When its build effect is over. */
	void ShowInNextTick();
	void ShowCurrentData();

	/** False where there are no widgets. */
	bool BuildPreset(AQPSignSubsystem& signs, const FPrefabSignData& signData, UClass* layout, uint32 guid);
	void SetupBackground(UMaterialInstanceDynamic& material, const FPrefabSignData& signData) const;
	static void DrawPreset(AQPSignSubsystem& signs, uint32 guid);

	UPROPERTY()
	TMap<FString, FString> mTextElementToDataMap;
	UPROPERTY()
	TMap<FString, int32> mIconElementToDataMap;
	UPROPERTY(SaveGame)
	TSoftClassPtr<UQPSignPrefabWidget> mSoftActivePrefabLayout;
	/** Only read, from older saves. */
	UPROPERTY(SaveGame)
	FQPSignPrefabLayoutWidgetConversionHelper mActivePrefabLayout;
	UPROPERTY(SaveGame)
	TArray<FPrefabTextElementSaveData> mPrefabTextElementSaveData;
	UPROPERTY(SaveGame)
	TArray<FPrefabIconElementSaveData> mPrefabIconElementSaveData;
	/** Empty outside of blueprints. */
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
	/** Goes round and round: all that counts is that it is another one. */
	UPROPERTY(ReplicatedUsing = OnRep_SignDataDirty)
	uint8 mDataVersion = 0;

	uint32 mCurrentSignGUID = 0;

	// For AQPSignSubsystem.

	/** Among those that have its look. */
	int32 mIndexInOwners = INDEX_NONE;
	bool mIsDataPending = false;
	/** The player has changed it since it was asked for, so the answer will be old. */
	bool mIsEditedSinceRequest = false;
};
