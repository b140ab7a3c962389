#pragma once

#include "Machines/QPBuildableFactory.h"
#include "Pipes/QPFluidBox.h"
#include "QPBuildableCheatFluidSink.generated.h"

/** For testing pipes: consumes the fluid of its pipe while there is enough of it. Volumes are in cubic meters. */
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
	/** Volume that is consumed per second. If 0, everything is consumed immediately. */
	UFUNCTION(BlueprintPure)
	float GetSinkRate() const { return mSinkRate; }
	UFUNCTION(BlueprintCallable)
	void SetSinkRate(float sinkRate);
	/** Fluid is consumed only while there is more than this volume. The last step may go slightly below it. */
	UFUNCTION(BlueprintPure)
	float GetMinimumContent() const { return mMinimumContent; }
	UFUNCTION(BlueprintCallable)
	void SetMinimumContent(float minimumContent);
	/** The building consumes fluid only while the pressure of the fluid is higher than this value. */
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
	/** Pipe connection of the Blueprint class. Null if it has none or several. The building then does nothing. */
	UPROPERTY()
	TObjectPtr<UQPPipeConnectionComponent> mInputConnection;
	UPROPERTY(SaveGame)
	FFluidBox mFluidBox;
};
