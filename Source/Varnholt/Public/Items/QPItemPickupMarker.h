#pragma once

#include "Common/QPSaveInterface.h"
#include "GameFramework/Info.h"
#include "Items/QPItemDescriptor.h"
#include "Map/QPActorRepresentationInterface.h"
#include "QPItemPickupMarker.generated.h"

/** Shows dropped items on the map, if their type requests it. */
UCLASS()
class VARNHOLT_API AQPItemPickupMarker : public AInfo, public IQPActorRepresentationInterface, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPItemPickupMarker();

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPItemDescriptor> GetItemDescriptor() const { return mItemDescriptor; }
	void SetItemDescriptor(TSubclassOf<UQPItemDescriptor> itemDescriptor);

	bool IsActorStatic() override { return true; }
	FVector GetRealActorLocation() override { return GetActorLocation(); }
	UTexture2D* GetActorRepresentationTexture() override;
	UMaterialInterface* GetActorRepresentationCompassMaterial() override;
	FText GetActorRepresentationText() override;
	bool GetActorShouldShowInCompass() override { return true; }
	bool GetActorShouldShowOnMap() override { return true; }

private:
	UPROPERTY(Replicated)
	TSubclassOf<UQPItemDescriptor> mItemDescriptor;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mCompassMaterialInstance;
};
