#pragma once

#include "Map/QPActorRepresentationInterface.h"
#include "Storage/QPBuildableStorage.h"
#include "QPCentralStorageContainer.generated.h"

class AQPCentralStorageSubsystem;

/** A container that uploads its items to the central storage, one by one. */
UCLASS()
class VARNHOLT_API AQPCentralStorageContainer : public AQPBuildableStorage, public IQPActorRepresentationInterface
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Factory_Tick(float dt) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UFUNCTION(BlueprintPure)
	bool IsUploadInventoryEmpty() const;
	UFUNCTION(BlueprintPure)
	bool IsUploadingToCentralStorage() const;
	/** Progress of the current upload, from 0 to 1. Negative while nothing is uploaded. */
	UFUNCTION(BlueprintPure)
	float GetCentralStorageUploadProgress() const;

	bool IsActorStatic() override { return true; }
	FVector GetRealActorLocation() override { return GetActorLocation(); }
	UMaterialInterface* GetActorRepresentationCompassMaterial() override { return mCompassMaterialInstance; }
	FLinearColor GetActorRepresentationColor() override { return FLinearColor::Black; }
	bool GetActorShouldShowOnMap() override { return true; }

private:
	void TryUploadItem();
	UFUNCTION()
	void UpdateTimeToUpload();

	UPROPERTY(Transient)
	TObjectPtr<AQPCentralStorageSubsystem> mCentralStorageSubsystem;
	/** Seconds since the upload of the current item started. The factory tick sets it to -1 while there is nothing to upload. */
	UPROPERTY(SaveGame, Replicated)
	float mUploadTimer = 0.f;
	UPROPERTY(Replicated)
	float mTimeToUpload = 1.f;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mCompassMaterialInstance;
};
