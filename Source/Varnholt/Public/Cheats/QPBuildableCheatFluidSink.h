#pragma once

#include "Machines/QPBuildableFactory.h"
#include "Pipes/QPFluidBox.h"
#include "QPBuildableCheatFluidSink.generated.h"

/** For trying out pipes: swallows what its pipe brings, as long as there is enough of it. Volumes are cubic metres. */
UCLASS()
class VARNHOLT_API AQPBuildableCheatFluidSink : public AQPBuildableFactory, public IQPFluidIntegrantInterface
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const override;

	FFluidBox* GetFluidBox() override { return &mFluidBox; }
	FPipeConnections GetPipeConnections() const override
	{
		return mInputConnection ? FPipeConnections{mInputConnection.Get()} : FPipeConnections();
	}

	UFUNCTION(BlueprintPure)
	bool IsEnabled() const { return mIsEnabled; }
	UFUNCTION(BlueprintCallable)
	void SetEnabled(bool isEnabled);
	/** A second. Without a rate, it takes all at once. */
	UFUNCTION(BlueprintPure)
	float GetSinkRate() const { return mSinkRate; }
	UFUNCTION(BlueprintCallable)
	void SetSinkRate(float sinkRate);
	/** It takes nothing unless more than that is there; then also of the rest. */
	UFUNCTION(BlueprintPure)
	float GetMinimumContent() const { return mMinimumContent; }
	UFUNCTION(BlueprintCallable)
	void SetMinimumContent(float minimumContent);
	/** The same for the pressure of what is there. */
	UFUNCTION(BlueprintPure)
	float GetMinimumPressure() const { return mMinimumPressure; }
	UFUNCTION(BlueprintCallable)
	void SetMinimumPressure(float minimumPressure);
	UFUNCTION(BlueprintPure)
	float GetMeasuredSinkRate() const { return mMeasuredSinkRate; }
	UFUNCTION(BlueprintPure)
	float GetMaxContent() const { return mFluidBox.MaxContent; }

protected:
	void Factory_TickProducing(float dt) override;

private:
	UPROPERTY(SaveGame)
	bool mIsEnabled = true;
	UPROPERTY(SaveGame)
	float mSinkRate = 0.f;
	UPROPERTY()
	float mMeasuredSinkRate = 0.f;
	UPROPERTY(SaveGame)
	float mMinimumContent = 0.f;
	UPROPERTY(SaveGame)
	float mMinimumPressure = 0.f;
	/** Null where content gives it none, or several: then it does nothing. */
	UPROPERTY()
	TObjectPtr<UQPPipeConnectionComponent> mInputConnection;
	UPROPERTY(SaveGame)
	FFluidBox mFluidBox;
};
