#pragma once

#include "Holograms/Logistics/QPSupportHologram.h"
#include "QPPipelineSupportHologram.generated.h"

class UQPPipeConnectionComponentBase;
class UStaticMeshComponent;

/** Preview of a pipe support with a top that tilts. The preview of a pipe has support previews as children, and sets their length. */
UCLASS()
class VARNHOLT_API AQPPipelineSupportHologram : public AQPSupportHologram
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	bool DoMultiStepPlacement(bool isInputFromARelease) override;
	/** While the player adjusts the length of the support, scrolling tilts its top. */
	void Scroll(int32 delta) override;
	void ReplaceHologram(AQPHologram* hologram, bool takeOverTransform) override;
	void ResetBuildSteps() override;

	float GetSupportLength() const { return mSupportLength; }
	/** Selects the mesh of the closest length, or stacks copies if there is only one mesh. */
	void SetSupportLength(float length);
	float GetVerticalAngle() const { return mVerticalAngle; }
	void SetVerticalAngle(float angle) { mVerticalAngle = angle; }
	void ResetVerticalRotation() { mVerticalAngle = 0.f; }
	/** Connection on the support to which a pipe can be attached */
	UQPPipeConnectionComponentBase* GetSnapConnection() const { return mSnapConnection; }
	/** Moves and tilts the support to hold the pipe end `connection`. Also snaps to the building to which `pipe` has snapped. */
	void SnapToConnection(const UQPPipeConnectionComponentBase* connection, const AQPBuildableHologram* pipe);
	/** Moves mSupportLengthComponent to the top of the support mesh, and tilts it. */
	void UpdateSupportLengthRelativeLoc();

protected:
	float GetWantedHeight() const override { return mSupportLength; }
	bool IsAdjustingHeight() const override { return mIsAdjustingLength; }
	bool IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const override;
	void ConfigureActor(AQPBuildable* inBuildable) const override;
	void UpdateSupportMesh();
	UFUNCTION()
	void OnRep_SupportLength() { SetSupportLength(mSupportLength); }
	UFUNCTION()
	void OnRep_VerticalAngle() { UpdateSupportLengthRelativeLoc(); }

	UPROPERTY()
	FPoleHeightMesh mSupportMesh;
	UPROPERTY(ReplicatedUsing = OnRep_SupportLength, CustomSerialization)
	float mSupportLength = 0.f;
	/** Tilt of the top of the support, in degrees */
	UPROPERTY(ReplicatedUsing = OnRep_VerticalAngle, CustomSerialization)
	float mVerticalAngle = 0.f;
	UPROPERTY(EditDefaultsOnly)
	bool mCanAdjustVerticalAngle = true;
	UPROPERTY()
	TObjectPtr<UQPPipeConnectionComponentBase> mSnapConnection;
	UPROPERTY()
	TObjectPtr<UStaticMeshComponent> mSupportMeshComponent;
	/** Component at the top of the support. If the building has no such component, this is mSnapConnection. */
	UPROPERTY()
	TObjectPtr<USceneComponent> mSupportLengthComponent;

private:
	/** Returns true if the top currently tilts when the player aims to the left or right. */
	bool IsTiltingByAim() const { return mCanAdjustVerticalAngle && mTiltOnlyWhileSnapping == mSnapToGuideLines; }
	void TiltTowards(float horizontalOffset);

	/** Player setting. True: the support tilts towards the aim only while snapping to guidelines. False: only while not snapping. */
	static bool mTiltOnlyWhileSnapping;
	/** Height of the top component above the preview's location if the support has length 0 */
	double mLengthComponentBaseOffset = 0;
	bool mCanAdjustLength = false;
	bool mIsAdjustingLength = false;
};
