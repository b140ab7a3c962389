#pragma once

#include "Holograms/Logistics/QPSupportHologram.h"
#include "QPPipelineSupportHologram.generated.h"

class UQPPipeConnectionComponentBase;
class UStaticMeshComponent;

/** The preview of a stand for pipes, whose top tilts. Previews of pipes carry some along and set their length. */
UCLASS()
class VARNHOLT_API AQPPipelineSupportHologram : public AQPSupportHologram
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	bool DoMultiStepPlacement(bool isInputFromARelease) override;
	/** Tilts the top, while the aim says how long it is. */
	void Scroll(int32 delta) override;
	void ReplaceHologram(AQPHologram* hologram, bool takeOverTransform) override;
	void ResetBuildSteps() override;

	float GetSupportLength() const { return mSupportLength; }
	/** Takes the mesh that is nearest to it, or as many stands as fit. */
	void SetSupportLength(float length);
	float GetVerticalAngle() const { return mVerticalAngle; }
	void SetVerticalAngle(float angle) { mVerticalAngle = angle; }
	void ResetVerticalRotation() { mVerticalAngle = 0.f; }
	/** Where the pipe lies. */
	UQPPipeConnectionComponentBase* GetSnapConnection() const { return mSnapConnection; }
	/** Stands and tilts so that the pipe ends at that connection. It counts as snapped to what the pipe is snapped to. */
	void SnapToConnection(const UQPPipeConnectionComponentBase* connection, const AQPBuildableHologram* pipe);
	/** Puts the top onto the mesh. */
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
	/** Degrees. */
	UPROPERTY(ReplicatedUsing = OnRep_VerticalAngle, CustomSerialization)
	float mVerticalAngle = 0.f;
	UPROPERTY(EditDefaultsOnly)
	bool mCanAdjustVerticalAngle = true;
	UPROPERTY()
	TObjectPtr<UQPPipeConnectionComponentBase> mSnapConnection;
	UPROPERTY()
	TObjectPtr<UStaticMeshComponent> mSupportMeshComponent;
	/** The top: the connection hangs on it, or is it. */
	UPROPERTY()
	TObjectPtr<USceneComponent> mSupportLengthComponent;

private:
	/** To the side, the aim tilts the top now. */
	bool IsTiltingByAim() const { return mCanAdjustVerticalAngle && mTiltOnlyWhileSnapping == mSnapToGuideLines; }
	void TiltTowards(float horizontalOffset);

	/** An option of the player at this machine. */
	static bool mTiltOnlyWhileSnapping;
	/** Of the top, for a length of 0. */
	double mLengthComponentBaseOffset = 0;
	bool mCanAdjustLength = false;
	bool mIsAdjustingLength = false;
};
