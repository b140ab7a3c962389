#pragma once

#include "Buildables/QPBuildablePoleBase.h"
#include "QPBuildablePipelineSupport.generated.h"

class UQPColoredInstanceMeshProxy;
class UQPPipeConnectionComponentBase;

/** Supports the end of a pipe, at a height and an angle that are chosen when it is built. */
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

	/** Returns the class of the connection that holds the pipe. */
	UFUNCTION(BlueprintNativeEvent)
	TSubclassOf<UQPPipeConnectionComponentBase> GetConnectionType();
	virtual TSubclassOf<UQPPipeConnectionComponentBase> GetConnectionType_Implementation();

	// The setters have to be called before BeginPlay

	void SetSupportLength(float length) { mLength = length; }
	void SetVerticalAngle(float angle) { mVerticalAngle = angle; }
	float GetSupportLength() const { return mLength; }
	float GetVerticalAngle() const { return mVerticalAngle; }
	// Appearance. These functions can also be called before BeginPlay.

	/** Returns the support mesh for the current length, chosen from the meshes in the item descriptor. May be null. */
	UStaticMesh* FindSupportMesh() const;
	UQPColoredInstanceMeshProxy* GetDefaultMeshComponent() const { return mSupportComponentDefaultMesh; }
	/** Connection to which the supported pipe is snapped. */
	UQPPipeConnectionComponentBase* GetSnapConnection() const { return mSnapOnly0; }

protected:
	/** Moves and rotates the connection to the location of the pipe. */
	virtual void SetupConnectionComponent();

	UPROPERTY(SaveGame, Replicated)
	float mLength = 200;
	/** In degrees. */
	UPROPERTY(SaveGame, Replicated)
	float mVerticalAngle = 0;
	/** True if supports stacked on each other are mStackHeight apart, whatever their own length is. */
	UPROPERTY(EditDefaultsOnly)
	bool mUseStaticHeight = false;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UQPColoredInstanceMeshProxy> mSupportComponentDefaultMesh;
	/** Connection for the supported pipe. The Blueprint class has to add this component. */
	UPROPERTY(Transient, BlueprintReadOnly)
	TObjectPtr<UQPPipeConnectionComponentBase> mSnapOnly0;

private:
	UPROPERTY(Transient)
	TObjectPtr<UStaticMesh> mSupportMesh;
	/** Component that is raised by the length of the support: mSnapOnly0 or a component with the pole height tag. */
	UPROPERTY(Transient)
	TObjectPtr<USceneComponent> mSupportLengthComponent;
	/** Relative height of mSupportLengthComponent if the support has a length of 0. */
	double mBaseHeight = 0;
};
