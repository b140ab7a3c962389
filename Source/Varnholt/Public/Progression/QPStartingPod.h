#pragma once

#include "Buildables/QPDismantleInterface.h"
#include "Common/QPConstructDisqualifier.h"
#include "Common/QPSaveInterface.h"
#include "GameFramework/Actor.h"
#include "Map/QPActorRepresentationInterface.h"
#include "UObject/SoftObjectPtr.h"
#include "QPStartingPod.generated.h"

class ALevelSequenceActor;
class AQPCharacterPlayer;
class APlayerCameraManager;
class ULevelSequence;
class UQPCameraModifierLimitFOV;
class UQPCameraModifierLimitLook;
class UQPOnboardingStep;
class USkeletalMesh;
class USkeletalMeshComponent;

/** Prevents players from dismantling the pod before the intro has ended. */
UCLASS()
class VARNHOLT_API UQPDDStartingPodInUse : public UQPConstructDisqualifier
{
	GENERATED_BODY()
public:
	UQPDDStartingPodInUse() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/DismantleMode/ArrivingPod")) {}
};

/**
 * Pod in which the first player of a world arrives. It stays in the world until a player dismantles it.
 *
 * The pod's owner is the player inside. The intro plays on the server and on the owner's computer. Its level sequence starts the stages:
 * the player sits in the pod, gets out, may look around, and can finally move. At the end or when the player skips the sequence, all
 * remaining stages run immediately.
 */
UCLASS()
class VARNHOLT_API AQPStartingPod : public AActor,
									public IQPSaveInterface,
									public IQPDismantleInterface,
									public IQPActorRepresentationInterface
{
	GENERATED_BODY()
public:
	AQPStartingPod();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void OnRep_Owner() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UFUNCTION(BlueprintPure)
	bool IsIntroSequencePlaying() const;
	UFUNCTION(BlueprintPure)
	AQPCharacterPlayer* GetOwnerPlayer() const;

	// Called by the level sequence

	UFUNCTION(BlueprintCallable)
	void RequestDropPodExit();
	UFUNCTION(BlueprintCallable)
	void RequestAllowLookAround();
	UFUNCTION(BlueprintCallable)
	void AllowSkippingOnboarding(bool isAllowed);

	/** Skips the intro for the local player in the pod, both on this computer and on the server. */
	UFUNCTION(BlueprintCallable)
	void RequestSkipIntroSequence();

	// State, saving, dismantling and map marker

	/** Null unless the intro is playing on this computer. */
	ALevelSequenceActor* GetLevelSequenceActor() const { return mLevelSequenceActor; }

	bool ShouldSave_Implementation() const override { return !mIsDismantled && !IsIntroSequencePlaying(); }
	bool NeedTransform_Implementation() override { return true; }

	bool CanDismantle_Implementation() const override { return !mIsDismantled && !IsIntroSequencePlaying(); }
	bool SupportsDismantleDisqualifiers_Implementation() const override { return true; }
	void GetDismantleDisqualifiers_Implementation(TArray<TSubclassOf<UQPConstructDisqualifier>>& out_dismantleDisqualifiers,
		const TArray<AActor*>& allSelectedActors) const override;
	void GetDismantleRefund_Implementation(TArray<FInventoryStack>& out_refund, bool noBuildCostEnabled) const override;
	FVector GetRefundSpawnLocationAndArea_Implementation(const FVector& aimHitLocation, float& out_radius) const override;
	void Dismantle_Implementation() override;
	bool GetIsDismantled() const override { return mIsDismantled; }
	FText GetDismantleDisplayName_Implementation(AQPCharacterPlayer* byCharacter) const override { return mDisplayName; }
	void StartIsLookedAtForDismantle_Implementation(AQPCharacterPlayer* byCharacter) override;
	void StopIsLookedAtForDismantle_Implementation(AQPCharacterPlayer* byCharacter) override;

	bool IsActorStatic() override { return true; }
	FVector GetRealActorLocation() override { return GetActorLocation(); }
	UTexture2D* GetActorRepresentationTexture() override { return mActorRepresentationTexture; }
	UMaterialInterface* GetActorRepresentationCompassMaterial() override { return mCompassMaterialInstance; }
	FText GetActorRepresentationText() override { return mDisplayName; }
	FLinearColor GetActorRepresentationColor() override { return mActorRepresentationColor; }
	ERepresentationType GetActorRepresentationType() override { return ERepresentationType::RT_StartingPod; }
	bool GetActorShouldShowInCompass() override { return true; }
	bool GetActorShouldShowOnMap() override { return true; }
	ECompassViewDistance GetActorCompassViewDistance() override { return ECompassViewDistance::CVD_Always; }

protected:
	// Stages of the intro. Despite their names, the functions are also called on the server.

	UFUNCTION(BlueprintNativeEvent)
	void Local_SetupIntroSequence();
	UFUNCTION(BlueprintNativeEvent)
	void Local_ExitDropPod();
	UFUNCTION(BlueprintNativeEvent)
	void Local_AllowLookAround();
	UFUNCTION(BlueprintNativeEvent)
	void Local_EndIntroSequence();
	/** Moves the player to a place beside the pod, where the intro would have ended. */
	UFUNCTION(BlueprintNativeEvent)
	void Local_PostSkipIntroSequence(AQPCharacterPlayer* player);
	/** Binds actors of the world to the level sequence. */
	UFUNCTION(BlueprintImplementableEvent)
	void Local_BindIntroLevelSequence(ALevelSequenceActor* levelSequence);
	UFUNCTION(BlueprintImplementableEvent)
	void Local_SkipIntroSequence();

	UPROPERTY(EditDefaultsOnly)
	float mIntroSequencePlayerCameraFOV = 90.f;
	/** Position of the sitting player, relative to the pod. */
	UPROPERTY(EditDefaultsOnly)
	FVector mDropPodAttachmentRelativeLocation = FVector(0, 0, 95);
	/** If null, the intro ends immediately. */
	UPROPERTY(EditDefaultsOnly)
	TSoftObjectPtr<ULevelSequence> mIntroLevelSequence;
	/** View direction of the player, relative to the pod. */
	UPROPERTY(EditDefaultsOnly)
	FRotator mCameraLockLookRotator = FRotator::ZeroRotator;
	/** Onboarding step that is completed when the intro ends. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UQPOnboardingStep> mPlanetFallOnboardingStep;
	/** A player who skips the intro is placed at this distance in front of the pod, in cm. */
	UPROPERTY(EditDefaultsOnly)
	float mSkipIntroForwardDistance = 0.f;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPCameraModifierLimitLook> mLimitLookModifierClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPCameraModifierLimitFOV> mLimitFOVModifierClass;
	UPROPERTY(EditDefaultsOnly)
	FText mDisplayName;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mActorRepresentationTexture;
	UPROPERTY(EditDefaultsOnly)
	FLinearColor mActorRepresentationColor = FLinearColor::White;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mCompassMaterialInstance;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<FInventoryStack> mDismantleStacks;
	UPROPERTY(EditDefaultsOnly)
	TSoftObjectPtr<USkeletalMesh> mDropModSkeletalMesh;
	UPROPERTY()
	TObjectPtr<USkeletalMeshComponent> mDropPodMeshComponent;

private:
	enum EIntroState : int32
	{
		NotStarted,
		Playing,
		ExitedPod,
		LookingAround,
		Ended,
	};

	UFUNCTION(Server, Reliable)
	void Server_RequestSkipIntroSequence();
	UFUNCTION(NetMulticast, Reliable)
	void Multicast_SkipIntroSequence();
	void RequestSetupIntroSequence();
	void Local_RequestSkipIntroSequence();
	/** Calls the event for a skipped intro. On some machines, the request and the multicast both ask for it. */
	void TellOfSkip();
	UFUNCTION()
	void OnIntroSequenceEnded() { StopIntroSequence(false); }
	/** Ends the intro. Its remaining stages run immediately. `stopsPlayer` also stops the object that plays the level sequence. */
	void StopIntroSequence(bool stopsPlayer);
	/** Direction in which the player looks after leaving the pod. */
	FRotator GetExitRotation() const { return GetActorRotation() + mCameraLockLookRotator; }
	/** Returns null if the player is not locally controlled. */
	static APlayerCameraManager* GetCameraOf(const AQPCharacterPlayer* player);
	/** Hides some of the HUD's widgets and the effects of the proximity subsystem during the intro, or shows them again. */
	void HideRest(const AQPCharacterPlayer* player, bool isHidden) const;
	/** Server only. Lets new players join the session, or stops them from joining. */
	void AllowNewPlayers(bool isAllowed) const;

	UPROPERTY(Transient)
	int32 mLocalIntroSequenceState = NotStarted;
	bool mIsDismantled = false;
	bool mHasToldOfSkip = false;
	UPROPERTY(Transient)
	TObjectPtr<UQPCameraModifierLimitFOV> mCameraModifierLimitFOV;
	UPROPERTY(Transient)
	TObjectPtr<UQPCameraModifierLimitLook> mCameraModifierLimitLook;
	UPROPERTY(Transient, BlueprintReadOnly, meta = (AllowPrivateAccess = true))
	TObjectPtr<ALevelSequenceActor> mLevelSequenceActor;
	/** Client: player for whom the intro began. The server may clear the pod's owner before the client's intro ends. */
	UPROPERTY(Transient)
	TObjectPtr<AActor> mPreviousOwner;
	/** Replicated separately, because the movement of the pod is not replicated. */
	UPROPERTY(Replicated)
	FVector mDropPodSpawnLocation = FVector::ZeroVector;
};
