#pragma once

#include "Buildables/QPBuildable.h"
#include "Decor/Signs/QPSignInterface.h"
#include "QPBuildableSignBase.generated.h"

class AQPBuildableSignSupport;
class UQPColoredInstanceMeshProxy;

/** What signs of all kinds share. One may stand on poles of its own: they are built with it, and go with it. */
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

	/** Server: it was built together with this pole. */
	void AddSignPole(AQPBuildableSignSupport* pole);
	/** From the top of the pole to the sign, as the pole sees it. */
	FVector GetPoleOffset() const { return mPoleOffset; }
	/** How thick its poles are. */
	FVector2D GetPoleScale() const { return mPoleScale; }
	/** How far before others it hangs that are joined to it. */
	float GetSignToSignOffset() const { return mSignToSignOffset; }

protected:
	UPROPERTY(SaveGame)
	TArray<TObjectPtr<AQPBuildableSignSupport>> mSignPoles;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UQPColoredInstanceMeshProxy> mMeshComponentProxy;
	/** Width and height. */
	UPROPERTY(EditDefaultsOnly)
	FVector2D mWorldDimensions = FVector2D::ZeroVector;
	UPROPERTY(EditDefaultsOnly)
	FVector mPoleOffset = FVector::ZeroVector;
	UPROPERTY(EditDefaultsOnly)
	FVector2D mPoleScale = FVector2D(1, 1);
	UPROPERTY(EditDefaultsOnly)
	float mSignToSignOffset = 0.f;
};
