#pragma once

#include "GameFramework/Actor.h"
#include "Map/QPActorRepresentationInterface.h"
#include "QPDeathMarker.generated.h"

/** Shows on the map where a player has died. Only spawned by Blueprint classes. */
UCLASS()
class VARNHOLT_API AQPDeathMarker : public AActor, public IQPActorRepresentationInterface
{
	GENERATED_BODY()
public:
	AQPDeathMarker() { bReplicates = true; }
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	bool IsActorStatic() override { return true; }
	FVector GetRealActorLocation() override { return GetActorLocation(); }
	UTexture2D* GetActorRepresentationTexture() override { return mActorRepresentationTexture; }
	UMaterialInterface* GetActorRepresentationCompassMaterial() override { return mCompassMaterialInstance; }
	FText GetActorRepresentationText() override { return mMapText; }
	void SetActorRepresentationText(const FText& newText) override { mMapText = newText; }
	ERepresentationType GetActorRepresentationType() override { return ERepresentationType::RT_Player; }
	bool GetActorShouldShowInCompass() override { return true; }
	bool GetActorShouldShowOnMap() override { return true; }

private:
	UPROPERTY(EditAnywhere)
	TObjectPtr<UTexture2D> mActorRepresentationTexture;
	UPROPERTY(Replicated)
	FText mMapText;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UMaterialInterface> mCompassMaterialInstance;
};
