#pragma once

#include "Machines/QPBuildableFactory.h"
#include "QPBuildablePipePart.generated.h"

class UQPColoredInstanceMeshProxy;
class UQPPipeConnectionComponentBase;

/** A piece at the end of a pipe or tube, on a support whose length is chosen when it is built. */
UCLASS()
class VARNHOLT_API AQPBuildablePipePart : public AQPBuildableFactory
{
	GENERATED_BODY()
public:
	AQPBuildablePipePart(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Has to be called before BeginPlay. */
	void SetSupportLength(float length) { mLength = length; }
	float GetSupportLength() const { return mLength; }
	bool CanStack() const { return mCanStack; }
	float GetStackHeight() const { return mStackHeight + (mUseStaticHeight ? 0.f : mLength); }
	/** Connection for the pipe or tube that ends at this building. */
	UQPPipeConnectionComponentBase* GetConnection0() const { return mConnection0; }

protected:
	UPROPERTY(SaveGame, Replicated)
	float mLength = 200;
	UPROPERTY(EditDefaultsOnly)
	bool mCanStack = false;
	UPROPERTY(EditDefaultsOnly)
	float mStackHeight = 0;
	UPROPERTY(EditDefaultsOnly)
	bool mUseStaticHeight = false;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UQPColoredInstanceMeshProxy> mSupportComponentDefaultMesh;
	/** Pipe connection component, which the Blueprint class adds */
	UPROPERTY(Transient, BlueprintReadOnly)
	TObjectPtr<UQPPipeConnectionComponentBase> mConnection0;
};
