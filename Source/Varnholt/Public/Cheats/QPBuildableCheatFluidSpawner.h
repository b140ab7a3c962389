#pragma once

#include "Machines/QPBuildableFactory.h"
#include "Pipes/QPFluidBox.h"
#include "QPBuildableCheatFluidSpawner.generated.h"

/** For testing pipes: fills its pipe with a fluid, and can add pressure. Volumes are in cubic meters. */
UCLASS()
class VARNHOLT_API AQPBuildableCheatFluidSpawner : public AQPBuildableFactory, public IQPFluidIntegrantInterface
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const override;

	FFluidBox* GetFluidBox() override { return &mFluidBox; }
	FPipeConnections GetPipeConnections() const override
	{
		return mOutputConnection ? FPipeConnections{mOutputConnection.Get()} : FPipeConnections();
	}

	UFUNCTION(BlueprintPure)
	bool IsEnabled() const { return mIsEnabled; }
	UFUNCTION(BlueprintCallable)
	void SetEnabled(bool isEnabled);
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPItemDescriptor> GetResourceType() const { return mResourceType; }
	/** Server only. Changing the fluid empties the pipe network. */
	UFUNCTION(BlueprintCallable)
	void SetResourceType(TSubclassOf<UQPItemDescriptor> resourceType);
	/** Volume that is created per second. 0 means unlimited: the building is then always full. */
	UFUNCTION(BlueprintPure)
	float GetSpawnRate() const { return mSpawnRate; }
	UFUNCTION(BlueprintCallable)
	void SetSpawnRate(float spawnRate);
	/** Height to which the pressure lifts the fluid, in meters. */
	UFUNCTION(BlueprintPure)
	float GetPressure() const { return mPressure; }
	UFUNCTION(BlueprintCallable)
	void SetPressure(float pressure);
	UFUNCTION(BlueprintPure)
	float GetMeasuredSpawnRate() const { return mMeasuredSpawnRate; }

	void Factory_Tick(float dt) override;

protected:
	void Factory_TickProducing(float dt) override;

private:
	UPROPERTY(SaveGame)
	bool mIsEnabled = true;
	UPROPERTY(SaveGame, Replicated)
	TSubclassOf<UQPItemDescriptor> mResourceType;
	UPROPERTY(SaveGame)
	float mSpawnRate = 0.f;
	UPROPERTY()
	float mMeasuredSpawnRate = 0.f;
	UPROPERTY(SaveGame)
	float mPressure = 0.f;
	/** Pipe connection from the Blueprint class. Null if there is none or several. The building then does nothing. */
	UPROPERTY()
	TObjectPtr<UQPPipeConnectionComponent> mOutputConnection;
	UPROPERTY(SaveGame)
	FFluidBox mFluidBox;
};
