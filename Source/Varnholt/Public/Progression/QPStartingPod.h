#pragma once

#include "Buildables/QPDismantleInterface.h"
#include "GameFramework/Actor.h"
#include "Map/QPActorRepresentationInterface.h"
#include "Saving/QPSaveInterface.h"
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

/**
 * In this, the first player of a world arrives. Afterwards it lies there until somebody takes it down.
 *
 * Its owner is the player in it. The server and that player's machine each play the intro: they sit, get out, look around, and are
 * free. What the sequence has not asked for by its end comes then, so nobody stays in the pod; nor does who skips it.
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

	// The sequence asks for these.

	UFUNCTION(BlueprintCallable)
	void RequestDropPodExit();
	UFUNCTION(BlueprintCallable)
	void RequestAllowLookAround();
	UFUNCTION(BlueprintCallable)
	void AllowSkippingOnboarding(bool isAllowed);

	/** The player's machine. */
	UFUNCTION(BlueprintCallable)
	void RequestSkipIntroSequence();

	// When it has landed.

	/** Null unless the intro plays at this machine. */
	ALevelSequenceActor* GetLevelSequenceActor() const { return mLevelSequenceActor; }

	bool ShouldSave_Implementation() const override { return !mIsDismantled && !IsIntroSequencePlaying(); }
	bool NeedTransform_Implementation() override { return true; }

	bool CanDismantle_Implementation() const override { return !mIsDismantled && !IsIntroSequencePlaying(); }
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
	// The stages of the intro, on the server and at the player's machine.

	UFUNCTION(BlueprintNativeEvent)
	void Local_SetupIntroSequence();
	UFUNCTION(BlueprintNativeEvent)
	void Local_ExitDropPod();
	UFUNCTION(BlueprintNativeEvent)
	void Local_AllowLookAround();
	UFUNCTION(BlueprintNativeEvent)
	void Local_EndIntroSequence();
	/** Beside the pod, where the intro would have ended. */
	UFUNCTION(BlueprintNativeEvent)
	void Local_PostSkipIntroSequence(AQPCharacterPlayer* player);
	/** Gives the actors of the sequence their parts. */
	UFUNCTION(BlueprintImplementableEvent)
	void Local_BindIntroLevelSequence(ALevelSequenceActor* levelSequence);
	UFUNCTION(BlueprintImplementableEvent)
	void Local_SkipIntroSequence();

	UPROPERTY(EditDefaultsOnly)
	float mIntroSequencePlayerCameraFOV = 90.f;
	/** Where the player sits. */
	UPROPERTY(EditDefaultsOnly)
	FVector mDropPodAttachmentRelativeLocation = FVector(0, 0, 95);
	/** Without one, the intro is over at once. */
	UPROPERTY(EditDefaultsOnly)
	TSoftObjectPtr<ULevelSequence> mIntroLevelSequence;
	/** Where the player looks, in the pod's own directions. */
	UPROPERTY(EditDefaultsOnly)
	FRotator mCameraLockLookRotator = FRotator::ZeroRotator;
	/** Completed when the intro ends. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UQPOnboardingStep> mPlanetFallOnboardingStep;
	/** How far in front of the pod who skips the intro stands. */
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
	/** What players get for it. */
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
	UFUNCTION()
	void OnIntroSequenceEnded() { StopIntroSequence(false); }
	/** All stages that are left. */
	void StopIntroSequence(bool stopsPlayer);
	/** Where the player looks after getting out. */
	FRotator GetExitRotation() const { return GetActorRotation() + mCameraLockLookRotator; }
	/** Null on other machines. */
	static APlayerCameraManager* GetCameraOf(const AQPCharacterPlayer* player);
	/** The display keeps out of the way, and the surroundings are silent. */
	void HideRest(const AQPCharacterPlayer* player, bool isHidden) const;
	/** Server. */
	void AllowNewPlayers(bool isAllowed) const;

	UPROPERTY(Transient)
	int32 mLocalIntroSequenceState = NotStarted;
	bool mIsDismantled = false;
	UPROPERTY(Transient)
	TObjectPtr<UQPCameraModifierLimitFOV> mCameraModifierLimitFOV;
	UPROPERTY(Transient)
	TObjectPtr<UQPCameraModifierLimitLook> mCameraModifierLimitLook;
	UPROPERTY(Transient, BlueprintReadOnly, meta = (AllowPrivateAccess = true))
	TObjectPtr<ALevelSequenceActor> mLevelSequenceActor;
	/** On a client: whom the intro began for. The server may take the owner away before its end. */
	UPROPERTY(Transient)
	TObjectPtr<AActor> mPreviousOwner;
	/** Its movement is not replicated. */
	UPROPERTY(Replicated)
	FVector mDropPodSpawnLocation = FVector::ZeroVector;
};
