#pragma once

#include "Components/ActorComponent.h"
#include "UObject/WeakObjectPtr.h"
#include "QPMaterialEffectComponent.generated.h"

class UMaterialInstanceDynamic;
class UMaterialInterface;
class UMeshComponent;
class UQPMaterialEffectComponent;

DECLARE_MULTICAST_DELEGATE(FOnMaterialEffectStarted);
DECLARE_MULTICAST_DELEGATE(FOnMaterialEffectEnded);
DECLARE_DELEGATE_OneParam(FOnMaterialEffectEndedWithComponent, UQPMaterialEffectComponent*);

/** What one mesh was shown in before the effect. */
USTRUCT()
struct FCachedMaterialArray
{
	GENERATED_BODY()

	/** Slot by slot. */
	UPROPERTY()
	TArray<TObjectPtr<UMaterialInterface>> MaterialInterfaces;
	/** Of the mesh asset: one that was exchanged meanwhile has materials of its own. */
	UPROPERTY()
	FName MeshFName;
	UPROPERTY()
	TWeakObjectPtr<UMeshComponent> MeshComponent;
};

/**
 * Shows some meshes in one material that content animates, and gives them their own ones back at the end.
 *
 * Tell it everything, then register it: it starts with its next tick. It ends with `Stop`, when it is deactivated and when it goes.
 */
UCLASS(Blueprintable)
class VARNHOLT_API UQPMaterialEffectComponent : public UActorComponent
{
	GENERATED_BODY()
public:
	UQPMaterialEffectComponent();

	/** Before the start only. */
	UFUNCTION(BlueprintCallable)
	void SetMeshes(TArray<UMeshComponent*> meshes);
	UFUNCTION(BlueprintCallable)
	TArray<UMeshComponent*> GetMeshes() const { return TArray<UMeshComponent*>(mMeshes); }
	/** Around those that are registered, or some of them. Both zero when there are none. */
	UFUNCTION(BlueprintCallable)
	void GetMeshesBounds(bool onlyVisible, bool onlyColliding, FVector& out_origin, FVector& out_boxExtent) const;
	UFUNCTION(BlueprintCallable)
	void SetMaterialScalarParameterValue(FName name, float value);
	/** For content, which ends the effect. */
	UFUNCTION(BlueprintCallable)
	void SetDuration(float duration) { mDuration = duration; }
	UFUNCTION(BlueprintCallable)
	float GetDuration() const { return mDuration; }
	/** Whether the component goes with the effect. */
	void SetAutoDestroy(bool autoDestroy) { mAutoDestroy = autoDestroy; }

	void Start();
	void Stop();
	bool IsPlaying() const { return mIsPlaying; }

	/** What the mesh will be shown in again. Null for another mesh. */
	UMaterialInterface* GetCachedMaterialForComponent(const UMeshComponent* mesh, int32 slot) const;
	TArray<FCachedMaterialArray>& GetCachedMaterialArray() { return mOverrideMaterials; }

	void Deactivate() override;
	void TickComponent(float dt, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction) override;

	FOnMaterialEffectStarted mOnEffectStarted;
	/** Once, however it ends. */
	FOnMaterialEffectEnded mOnEffectEnded;
	FOnMaterialEffectEndedWithComponent mOnEffectEndedWithComponent;

protected:
	void OnUnregister() override;

	// For content.

	UFUNCTION(BlueprintNativeEvent)
	void PreStarted();
	virtual void PreStarted_Implementation() {}
	UFUNCTION(BlueprintNativeEvent)
	void OnStarted();
	virtual void OnStarted_Implementation() {}
	UFUNCTION(BlueprintNativeEvent)
	void OnUpdate(float dt);
	virtual void OnUpdate_Implementation(float dt) {}
	UFUNCTION(BlueprintNativeEvent)
	void OnEnded();
	virtual void OnEnded_Implementation() {}

	/** One for each slot of each mesh. */
	UPROPERTY(Transient, BlueprintReadOnly)
	TArray<TObjectPtr<UMaterialInstanceDynamic>> mMids;

private:
	void InitializeMaterials();
	void FinalizeMaterials();

	UPROPERTY()
	TArray<TObjectPtr<UMeshComponent>> mMeshes;
	UPROPERTY()
	TArray<FCachedMaterialArray> mOverrideMaterials;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mMaterial;
	UPROPERTY(EditDefaultsOnly)
	float mDuration = 1.f;
	UPROPERTY(EditDefaultsOnly)
	bool mAutoDestroy = true;
	bool mIsPlaying = false;
	bool mHasNotifiedEnd = false;
};
