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

/** Materials that a mesh had before the effect */
USTRUCT()
struct FCachedMaterialArray
{
	GENERATED_BODY()

	UPROPERTY()
	TArray<TObjectPtr<UMaterialInterface>> MaterialInterfaces;
	/** Name of the mesh asset. If the component shows another mesh when the effect ends, MaterialInterfaces are not restored. */
	UPROPERTY()
	FName MeshFName;
	UPROPERTY()
	TWeakObjectPtr<UMeshComponent> MeshComponent;
};

/**
 * Shows meshes in one animated material, and restores their original materials at the end.
 *
 * Configure the component before registering it, because the effect starts with its next tick. The effect ends with `Stop`, on
 * deactivation, and when the component is unregistered.
 */
UCLASS(Blueprintable)
class VARNHOLT_API UQPMaterialEffectComponent : public UActorComponent
{
	GENERATED_BODY()
public:
	UQPMaterialEffectComponent();

	/** Can only be called before the effect starts. */
	UFUNCTION(BlueprintCallable)
	void SetMeshes(TArray<UMeshComponent*> meshes);
	UFUNCTION(BlueprintCallable)
	TArray<UMeshComponent*> GetMeshes() const { return TArray<UMeshComponent*>(mMeshes); }
	/** Returns the bounds of the meshes from SetMeshes that match the filters. Both outputs are zero if no mesh matches. */
	UFUNCTION(BlueprintCallable)
	void GetMeshesBounds(bool onlyVisible, bool onlyColliding, FVector& out_origin, FVector& out_boxExtent) const;
	UFUNCTION(BlueprintCallable)
	void SetMaterialScalarParameterValue(FName name, float value);
	/** Only stores the duration. Blueprint classes read it and end the effect. */
	UFUNCTION(BlueprintCallable)
	void SetDuration(float duration) { mDuration = duration; }
	UFUNCTION(BlueprintCallable)
	float GetDuration() const { return mDuration; }
	/** Sets whether the component is destroyed at the end of the effect. */
	void SetAutoDestroy(bool autoDestroy) { mAutoDestroy = autoDestroy; }

	void Start();
	void Stop();
	bool IsPlaying() const { return mIsPlaying; }

	/** Returns the material to restore after the effect. Null if the mesh asset was replaced meanwhile. */
	UMaterialInterface* GetCachedMaterialForComponent(const UMeshComponent* mesh, int32 slot) const;
	TArray<FCachedMaterialArray>& GetCachedMaterialArray() { return mOverrideMaterials; }

	void Deactivate() override;
	void TickComponent(float dt, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction) override;

	FOnMaterialEffectStarted mOnEffectStarted;
	/** Broadcast once when the effect ends, even if it was stopped early */
	FOnMaterialEffectEnded mOnEffectEnded;
	FOnMaterialEffectEndedWithComponent mOnEffectEndedWithComponent;

protected:
	void OnUnregister() override;

	// Blueprint events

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

	/** Materials of the effect, one for each slot of each mesh */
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
