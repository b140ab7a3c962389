#pragma once

#include "Common/QPClearanceInterface.h"
#include "Common/QPSaveInterface.h"
#include "Environment/QPInteractActor.h"
#include "Map/QPActorRepresentationInterface.h"
#include "Templates/SubclassOf.h"
#include "QPCrate.generated.h"

class UQPInventoryComponent;
class UQPItemDescriptor;

/** Reason for which a crate was created. */
UENUM(BlueprintType)
enum class EQPCrateType : uint8
{
	CT_None,
	CT_DismantleCrate,
	CT_DeathCrate
};

/** Contains items that had no room in an inventory, or those of a dead player. Players can only take items. Destroyed when empty. */
UCLASS()
class VARNHOLT_API AQPCrate : public AQPInteractActor,
							  public IQPActorRepresentationInterface,
							  public IQPSaveInterface,
							  public IQPClearanceInterface
{
	GENERATED_BODY()
public:
	AQPCrate();
	void PostActorCreated() override;
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetInventory() const { return mInventory; }
	UFUNCTION(BlueprintPure)
	EQPCrateType GetCrateType() const { return mCrateType; }
	void SetCrateType(EQPCrateType type) { mCrateType = type; }
	/** Adding is only allowed while a new crate is being filled. */
	void SetAllowAddingItems(bool allow) { mAllowAddingItems = allow; }

	bool IsUseable_Implementation() const override;
	void RegisterInteractingPlayer_Implementation(AQPCharacterPlayer* player) override;
	void UnregisterInteractingPlayer_Implementation(AQPCharacterPlayer* player) override;

	void GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const override
	{
		out_data.Add(FQPClearanceData::MakeForLooseThing(50, 100));
	}

	bool IsActorStatic() override { return true; }
	FVector GetRealActorLocation() override { return GetActorLocation(); }
	UTexture2D* GetActorRepresentationTexture() override;
	UMaterialInterface* GetActorRepresentationCompassMaterial() override { return mCompassMaterial; }
	FText GetActorRepresentationText() override;
	FLinearColor GetActorRepresentationColor() override { return GetDefaultRepresentationColor(); }
	ERepresentationType GetActorRepresentationType() override;
	bool GetActorShouldShowInCompass() override { return true; }
	bool GetActorShouldShowOnMap() override { return true; }
	UFUNCTION(BlueprintImplementableEvent)
	FLinearColor GetDefaultRepresentationColor();

	bool ShouldSave_Implementation() const override { return true; }
	bool NeedTransform_Implementation() override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

private:
	bool FilterInventoryClasses(TSubclassOf<UObject>, int32) const { return mAllowAddingItems; }
	UFUNCTION()
	void OnInventoryItemRemoved(
		TSubclassOf<UQPItemDescriptor> itemClass, int32 numRemoved, UQPInventoryComponent* targetInventory = nullptr);
	void DestroyIfEmpty();

	UPROPERTY(EditAnywhere, SaveGame, Replicated)
	EQPCrateType mCrateType = EQPCrateType::CT_None;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mCompassMaterial;
	UPROPERTY(EditDefaultsOnly)
	FText mMapText;
	UPROPERTY(EditDefaultsOnly)
	FText mDismantleCrateText;
	UPROPERTY(EditDefaultsOnly)
	FText mDeathCrateText;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mCrateIcon;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mDismantleCrateIcon;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mDeathCrateIcon;
	bool mAllowAddingItems = false;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<UQPInventoryComponent> mInventory;
	/** Players who have the crate open. */
	UPROPERTY()
	TArray<TObjectPtr<AQPCharacterPlayer>> mInteractingPlayers;
};
