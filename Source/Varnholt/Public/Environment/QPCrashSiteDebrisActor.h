#pragma once

#include "Common/QPSaveInterface.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "GameFramework/Actor.h"
#include "UObject/SoftObjectPtr.h"
#include "QPCrashSiteDebrisActor.generated.h"

class AQPCrashSiteDebris;
class UBoxComponent;
class UStaticMeshComponent;

/** A piece of debris at a crash site. Its particles and sounds run only while players are near. */
UCLASS()
class VARNHOLT_API AQPCrashSiteDebrisActor : public AActor, public IQPSignificanceInterface, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPCrashSiteDebrisActor();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;

	UFUNCTION(BlueprintPure)
	UStaticMeshComponent* GetMeshComponent() const { return mMesh; }

	void GainedSignificance_Implementation() override;
	void LostSignificance_Implementation() override;
	void SetInitialState(bool isSignificant) override;
	float GetSignificanceRange() override { return 10000.f; }

	bool ShouldSave_Implementation() const override { return true; }
	/** Never called, because a save finds referenced objects by itself. */
	void GatherDependencies_Implementation(TArray<UObject*>& out_dependentObjects) override { check(false); }

private:
	UPROPERTY(EditAnywhere)
	TSoftObjectPtr<AQPCrashSiteDebris> mOwnerCrashSiteDebris;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UStaticMeshComponent> mMesh;
};

/** Shows level designers where the cargo of a crash site will lie. */
UCLASS()
class VARNHOLT_API AQPCrashSiteDebrisItemBox : public AActor
{
	GENERATED_BODY()
public:
	AQPCrashSiteDebrisItemBox();

private:
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UBoxComponent> mBoxComponent;
};
