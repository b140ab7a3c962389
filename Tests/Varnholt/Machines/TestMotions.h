#pragma once

#include "FactoryTick/QPVertexAnimatedMeshComponent.h"
#include "Machines/QPBuildableFactory.h"
#include "TestMotions.generated.h"

/** Counts how often it was played. */
UCLASS()
class UTestNotify : public UQPNotifyBase
{
	GENERATED_BODY()
public:
	UTestNotify() { NotifyTriggerTime = 0.9f; }
	void Fire(USceneComponent*, FQPAnimationEffects&, const FQPSequenceStep&) const override { ++NumPlayed; }

	/** Shared by all objects of this class. */
	static inline int32 NumPlayed = 0;
};

/** Takes two seconds to start and one to stop. A loop takes one second. */
UCLASS()
class UTestMotion : public UQPVertexAnimatedMeshComponent
{
	GENERATED_BODY()
public:
	UTestMotion();

	UPROPERTY()
	TObjectPtr<UTestNotify> Notify;
};

UCLASS()
class AMovingMachine : public AQPBuildableFactory
{
	GENERATED_BODY()
public:
	AMovingMachine(const FObjectInitializer& initializer = FObjectInitializer::Get()) : Super(initializer)
	{
		Motion = CreateDefaultSubobject<UTestMotion>(TEXT("Motion"));
		mFactoryTickFunction.bCanEverTick = false;
	}

	UPROPERTY()
	TObjectPtr<UTestMotion> Motion;
};
