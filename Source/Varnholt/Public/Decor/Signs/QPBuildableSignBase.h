#pragma once

#include "Buildables/QPBuildable.h"
#include "Decor/Signs/QPSignInterface.h"
#include "QPBuildableSignBase.generated.h"

class AQPBuildableSignSupport;
class UQPColoredInstanceMeshProxy;

/** Base class of all signs. A sign may stand on poles of its own, which are built and dismantled together with it. */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildableSignBase : public AQPBuildable, public IQPSignInterface
{
	GENERATED_BODY()
public:
	AQPBuildableSignBase();

	void BeginPlay() override;
	void GetChildDismantleActors_Implementation(TArray<AActor*>& out_childDismantleActors) const override;

	FVector2D GetWorldDimensions_Implementation() const override { return mWorldDimensions; }
	AQPBuildable* GetBuildable_Implementation() const override { return const_cast<AQPBuildableSignBase*>(this); }

	/** Server only. Adds a pole that was built together with the sign. */
	void AddSignPole(AQPBuildableSignSupport* pole);
	/** Offset from the top of the pole to the sign, in the local space of the pole. */
	FVector GetPoleOffset() const { return mPoleOffset; }
	/** Scale of the poles along X and Y, which changes their thickness. */
	FVector2D GetPoleScale() const { return mPoleScale; }
	/** Local Y coordinate at which this sign snaps to another sign. */
	float GetSignToSignOffset() const { return mSignToSignOffset; }

protected:
	UPROPERTY(SaveGame)
	TArray<TObjectPtr<AQPBuildableSignSupport>> mSignPoles;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UQPColoredInstanceMeshProxy> mMeshComponentProxy;
	/** Width and height of the sign, in cm. */
	UPROPERTY(EditDefaultsOnly)
	FVector2D mWorldDimensions = FVector2D::ZeroVector;
	UPROPERTY(EditDefaultsOnly)
	FVector mPoleOffset = FVector::ZeroVector;
	UPROPERTY(EditDefaultsOnly)
	FVector2D mPoleScale = FVector2D(1, 1);
	UPROPERTY(EditDefaultsOnly)
	float mSignToSignOffset = 0.f;
};
