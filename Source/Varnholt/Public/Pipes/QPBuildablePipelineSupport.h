#pragma once

#include "Buildables/QPBuildablePoleBase.h"
#include "QPBuildablePipelineSupport.generated.h"

class UQPColoredInstanceMeshProxy;
class UQPPipeConnectionComponentBase;

/** Holds up the end of a pipe, at a height and an angle that are chosen when it is built. */
UCLASS()
class VARNHOLT_API AQPBuildablePipelineSupport : public AQPBuildablePoleBase
{
	GENERATED_BODY()
public:
	AQPBuildablePipelineSupport();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	float GetStackHeight() const override { return mStackHeight + (mUseStaticHeight ? 0.f : mLength); }
	bool DoesContainLightweightInstances_Native() const override { return mCanContainLightweightInstances; }
	TArray<FInstanceData> GetActorLightweightInstanceData_Implementation() override;

	/** Which kind of pipe it holds. */
	UFUNCTION(BlueprintNativeEvent)
	TSubclassOf<UQPPipeConnectionComponentBase> GetConnectionType();
	virtual TSubclassOf<UQPPipeConnectionComponentBase> GetConnectionType_Implementation();

	// Before it begins to play.

	void SetSupportLength(float length) { mLength = length; }
	void SetVerticalAngle(float angle) { mVerticalAngle = angle; }
	float GetSupportLength() const { return mLength; }
	float GetVerticalAngle() const { return mVerticalAngle; }
	// What it looks like, also before it begins to play.

	/** The mesh that fits its length, of those that its descriptor has. May be null. */
	UStaticMesh* FindSupportMesh() const;
	UQPColoredInstanceMeshProxy* GetDefaultMeshComponent() const { return mSupportComponentDefaultMesh; }
	/** Where the pipe lies. */
	UQPPipeConnectionComponentBase* GetSnapConnection() const { return mSnapOnly0; }

protected:
	/** Lifts and turns it to where the pipe lies. */
	virtual void SetupConnectionComponent();

	UPROPERTY(SaveGame, Replicated)
	float mLength = 200;
	/** Degrees. */
	UPROPERTY(SaveGame, Replicated)
	float mVerticalAngle = 0;
	/** Its length does not count when supports stand on each other. */
	UPROPERTY(EditDefaultsOnly)
	bool mUseStaticHeight = false;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UQPColoredInstanceMeshProxy> mSupportComponentDefaultMesh;
	/** Content brings it. */
	UPROPERTY(Transient, BlueprintReadOnly)
	TObjectPtr<UQPPipeConnectionComponentBase> mSnapOnly0;

private:
	UPROPERTY(Transient)
	TObjectPtr<UStaticMesh> mSupportMesh;
	/** What is lifted: the connection, or what it hangs on. */
	UPROPERTY(Transient)
	TObjectPtr<USceneComponent> mSupportLengthComponent;
	/** Of that, for a length of 0. */
	double mBaseHeight = 0;
};
