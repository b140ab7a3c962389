#pragma once

#include "Buildables/QPBuildablePoleBase.h"
#include "QPBuildablePole.generated.h"

class UQPColoredInstanceMeshProxy;
class UQPFactoryConnectionComponent;

/** Holds up the end of a belt, at a height that is chosen when it is built. */
UCLASS()
class VARNHOLT_API AQPBuildablePole : public AQPBuildablePoleBase
{
	GENERATED_BODY()
public:
	explicit AQPBuildablePole(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Before it begins to play. */
	void SetPoleHeight(float height) { mHeight = height; }
	float GetPoleHeight() const { return mHeight; }
	float GetStackHeight() const override { return mStackHeight + (mUseStaticHeight ? 0.f : mHeight); }
	/** What it looks like, also before it begins to play. */
	UStaticMesh* GetPoleMesh() const;
	/** Where belts end. */
	UQPFactoryConnectionComponent* GetSnapConnection() const { return mSnapOnly0; }

	bool DoesContainLightweightInstances_Native() const override { return mCanContainLightweightInstances; }
	TArray<FInstanceData> GetActorLightweightInstanceData_Implementation() override;

protected:
	static const FName MeshComponentName;

	virtual void SetupConnectionComponent();
	void SetupInstances_Native(bool initialHidden) override;

	UPROPERTY(SaveGame, Replicated)
	float mHeight = 100.f;
	/** Belts do not need it when poles stand on each other. */
	UPROPERTY(EditDefaultsOnly)
	bool mUseStaticHeight = false;
	UPROPERTY()
	TObjectPtr<UQPColoredInstanceMeshProxy> mPoleComponentProxy;
	UPROPERTY()
	TObjectPtr<UQPFactoryConnectionComponent> mSnapOnly0;

private:
	/** Which of the descriptor's meshes it has, so that it keeps its look when there are others one day. */
	UPROPERTY(SaveGame, Replicated)
	int8 mSelectedPoleVersion = INDEX_NONE;
};

/** One that is drawn with all others of its kind. */
UCLASS()
class VARNHOLT_API AQPBuildablePoleLightweight : public AQPBuildablePole
{
	GENERATED_BODY()
public:
	explicit AQPBuildablePoleLightweight(const FObjectInitializer& initializer = FObjectInitializer::Get());
};

/** One that stands on others. Its connection stays where the class has it. */
UCLASS()
class VARNHOLT_API AQPConveyorPoleStackable : public AQPBuildablePole
{
	GENERATED_BODY()
protected:
	void SetupConnectionComponent() override {}
};
