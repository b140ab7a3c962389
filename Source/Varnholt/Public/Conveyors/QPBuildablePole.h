#pragma once

#include "Buildables/QPBuildablePoleBase.h"
#include "QPBuildablePole.generated.h"

class UQPColoredInstanceMeshProxy;
class UQPFactoryConnectionComponent;

/** A pole that supports the end of a belt. Its height is chosen when it is built. */
UCLASS()
class VARNHOLT_API AQPBuildablePole : public AQPBuildablePoleBase
{
	GENERATED_BODY()
public:
	explicit AQPBuildablePole(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Has to be called before BeginPlay. */
	void SetPoleHeight(float height) { mHeight = height; }
	float GetPoleHeight() const { return mHeight; }
	float GetStackHeight() const override { return mStackHeight + (mUseStaticHeight ? 0.f : mHeight); }
	/** Mesh for the pole's height. Available before BeginPlay as well. */
	UStaticMesh* GetPoleMesh() const;
	/** Connection at the top of the pole to which belts can snap. No items pass through this connection. */
	UQPFactoryConnectionComponent* GetSnapConnection() const { return mSnapOnly0; }

	bool DoesContainLightweightInstances_Native() const override { return mCanContainLightweightInstances; }
	TArray<FInstanceData> GetActorLightweightInstanceData_Implementation() override;

protected:
	static const FName MeshComponentName;

	virtual void SetupConnectionComponent();
	void SetupInstances_Native(bool initialHidden) override;

	UPROPERTY(SaveGame, Replicated)
	float mHeight = 100.f;
	/** True if poles stacked on each other are mStackHeight apart, whatever their own height is. */
	UPROPERTY(EditDefaultsOnly)
	bool mUseStaticHeight = false;
	UPROPERTY()
	TObjectPtr<UQPColoredInstanceMeshProxy> mPoleComponentProxy;
	UPROPERTY()
	TObjectPtr<UQPFactoryConnectionComponent> mSnapOnly0;

private:
	/** Index of the pole's mesh in its UQPPoleDescriptor. INDEX_NONE until the mesh is chosen by the pole's height. */
	UPROPERTY(SaveGame, Replicated)
	int8 mSelectedPoleVersion = INDEX_NONE;
};

/** A pole without a mesh component of its own. All poles with the same mesh are drawn together as instances. */
UCLASS()
class VARNHOLT_API AQPBuildablePoleLightweight : public AQPBuildablePole
{
	GENERATED_BODY()
public:
	explicit AQPBuildablePoleLightweight(const FObjectInitializer& initializer = FObjectInitializer::Get());
};

/** A pole that can stand on another pole. Belts always connect at the same height above its foot. */
UCLASS()
class VARNHOLT_API AQPConveyorPoleStackable : public AQPBuildablePole
{
	GENERATED_BODY()
protected:
	void SetupConnectionComponent() override {}
};
