#pragma once

#include "Animation/AnimInstance.h"
#include "Animation/AnimInstanceProxy.h"
#include "Animation/AnimNotifies/AnimNotify.h"
#include "Animation/AnimNotifies/AnimNotifyState.h"
#include "Blueprint/UserWidget.h"
#include "Camera/CameraModifier.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "Engine/Canvas.h"
#include "GameFramework/Actor.h"
#include "VisualTypes.generated.h"

/** What happened, in order. Cleared by whoever reads it. */
TArray<FString>& GetVisualEvents();
inline TArray<FString> TakeVisualEvents()
{
	return MoveTemp(GetVisualEvents());
}

/** Wants to hear of being seen until it has; makes proxies and counts those that live. */
UCLASS()
class USeenComponent : public UStaticMeshComponent
{
	GENERATED_BODY()

public:
	bool ShouldReportVisibility() const override { return bWantsReport; }
	void ReportVisibility() override
	{
		bWantsReport = false;
		++NumReports;
	}
	FPrimitiveSceneProxy* CreateSceneProxy() override;

	bool bWantsReport = true;
	int32 NumReports = 0;
	static int32 NumProxies;
};

UCLASS()
class UNamedNotify : public UAnimNotify
{
	GENERATED_BODY()

public:
	void Notify(USkeletalMeshComponent* mesh, UAnimSequenceBase* animation) override;
};

/** The last thing that its mesh does. */
UCLASS()
class UFatalNotify : public UAnimNotify
{
	GENERATED_BODY()

public:
	void Notify(USkeletalMeshComponent* mesh, UAnimSequenceBase* animation) override;
};

/** Instances whose places workers write, as those of things on belts. */
UCLASS()
class UWrittenInstances : public UInstancedStaticMeshComponent
{
	GENERATED_BODY()

public:
	FPrimitiveSceneProxy* CreateSceneProxy() override;
};

/** Takes the longer form, as those do that want to know which event it was. */
UCLASS()
class UEventNotify : public UAnimNotify
{
	GENERATED_BODY()

public:
	void Notify(
		USkeletalMeshComponent* mesh, UAnimSequenceBase* animation, const FAnimNotifyEventReference& eventReference) override;
};

UCLASS()
class UNamedNotifyState : public UAnimNotifyState
{
	GENERATED_BODY()

public:
	void NotifyBegin(USkeletalMeshComponent* mesh, UAnimSequenceBase* animation, float totalDuration,
		const FAnimNotifyEventReference& eventReference) override;
	void NotifyEnd(
		USkeletalMeshComponent* mesh, UAnimSequenceBase* animation, const FAnimNotifyEventReference& eventReference) override;
};

USTRUCT()
struct FCountingProxy : public FAnimInstanceProxy
{
	GENERATED_BODY()

	void PreUpdate(UAnimInstance* instance, float deltaSeconds) override { Gathered += deltaSeconds; }
	void Update(float deltaSeconds) override { Computed = Gathered; }

	UPROPERTY()
	float Gathered = 0.f;
	UPROPERTY()
	float Computed = 0.f;
};

/** Has its proxy as a member, as games do. */
UCLASS()
class UCountingAnimInstance : public UAnimInstance
{
	GENERATED_BODY()

public:
	void NativeInitializeAnimation() override { GetVisualEvents().Add(TEXT("Initialized")); }
	void NativeUninitializeAnimation() override { GetVisualEvents().Add(TEXT("Uninitialized")); }

	UFUNCTION()
	void HandleMontageEnded(UAnimMontage* Montage, bool bInterrupted)
	{
		GetVisualEvents().Add(bInterrupted ? TEXT("Interrupted") : TEXT("Ended"));
	}

	UPROPERTY()
	FCountingProxy ProxyMember;

protected:
	FAnimInstanceProxy* CreateAnimInstanceProxy() override { return &ProxyMember; }
	void DestroyAnimInstanceProxy(FAnimInstanceProxy*) override {}
};

UCLASS()
class UPlainWidget : public UUserWidget
{
	GENERATED_BODY()
};

/** Paints a screen. */
UCLASS()
class UPainter : public UObject
{
	GENERATED_BODY()

public:
	UFUNCTION()
	void Paint(UCanvas* Canvas, int32 Width, int32 Height)
	{
		GetVisualEvents().Add(FString::Printf(TEXT("%dx%d"), Width, Height));
	}
};

/** Plays a part in a cut scene. */
UCLASS()
class ASceneActor : public AActor
{
	GENERATED_BODY()

public:
	UFUNCTION()
	void Enter() { GetVisualEvents().Add(TEXT("Enter")); }
	UFUNCTION()
	void Bow() { GetVisualEvents().Add(TEXT("Bow")); }
	UFUNCTION()
	void StopScene();
	UFUNCTION()
	void HandleFinished() { GetVisualEvents().Add(TEXT("Finished")); }

	UPROPERTY()
	TObjectPtr<class ULevelSequencePlayer> Player;
};

/** Turns look input around, or stops it. */
UCLASS()
class UTurningModifier : public UCameraModifier
{
	GENERATED_BODY()

public:
	bool ProcessViewRotation(AActor* viewTarget, float deltaTime, FRotator& viewRotation, FRotator& deltaRotation) override
	{
		deltaRotation.Yaw *= -1;
		return bEndsRound;
	}
	void ModifyCamera(float deltaTime, FVector viewLocation, FRotator viewRotation, float fov, FVector& newViewLocation,
		FRotator& newViewRotation, float& newFOV) override
	{
		Super::ModifyCamera(deltaTime, viewLocation, viewRotation, fov, newViewLocation, newViewRotation, newFOV);
		newFOV = fov / 2;
	}

	bool bEndsRound = false;
};
