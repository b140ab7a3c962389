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

/** Returns the events in their order. The reader clears the list. */
TArray<FString>& GetVisualEvents();
inline TArray<FString> TakeVisualEvents()
{
	return MoveTemp(GetVisualEvents());
}

/** Asks to be notified until it was rendered once. Counts its existing scene proxies. */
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

/** Destroys the actor of its mesh. */
UCLASS()
class UFatalNotify : public UAnimNotify
{
	GENERATED_BODY()

public:
	void Notify(USkeletalMeshComponent* mesh, UAnimSequenceBase* animation) override;
};

/** Instances whose transforms are written by worker threads, like those of items on belts. */
UCLASS()
class UWrittenInstances : public UInstancedStaticMeshComponent
{
	GENERATED_BODY()

public:
	FPrimitiveSceneProxy* CreateSceneProxy() override;
};

/** Overrides the longer function, which also gets the event that triggered it. */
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

/** Has its proxy as a member, like the classes of the game. */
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

/** Records the size of each canvas that it is asked to paint. */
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

/** An actor in a cutscene. */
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

/** Inverts the look input, or blocks it. */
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
