#include "Progression/QPStartingPod.h"

#include "Camera/PlayerCameraManager.h"
#include "Character/QPCameraModifierLimitFOV.h"
#include "Character/QPCameraModifierLimitLook.h"
#include "Character/QPCharacterPlayer.h"
#include "Character/QPCustomMovementMode.h"
#include "CommonUserSubsystem.h"
#include "Components/CapsuleComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/GameInstance.h"
#include "Engine/SkeletalMesh.h"
#include "Engine/World.h"
#include "Environment/QPProximitySubsystem.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "Interface/QPHUD.h"
#include "Interface/QPOutlineComponent.h"
#include "LevelSequenceActor.h"
#include "LevelSequencePlayer.h"
#include "LocalUserInfo.h"
#include "Net/Replication.h"
#include "NetlaceState.h"
#include "NetlaceSubsystem.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Player/QPServerCall.h"
#include "Progression/QPOnboardingStep.h"
#include "Progression/QPTutorialIntroManager.h"
#include "SessionInformation.h"
#include "TimerManager.h"

AQPStartingPod::AQPStartingPod()
{
	bReplicates = true;
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("DefaultSceneRoot"));
	mDropPodMeshComponent = CreateDefaultSubobject<USkeletalMeshComponent>(TEXT("DropPod Mesh"));
	mDropPodMeshComponent->SetupAttachment(RootComponent);
	mDropPodMeshComponent->SetCollisionProfileName(TEXT("BlockAll"));
	mLimitLookModifierClass = UQPCameraModifierLimitLook::StaticClass();
	mLimitFOVModifierClass = UQPCameraModifierLimitFOV::StaticClass();
}

void AQPStartingPod::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPStartingPod, mDropPodSpawnLocation);
}

void AQPStartingPod::BeginPlay()
{
	Super::BeginPlay();
	if (USkeletalMesh* const mesh = mDropModSkeletalMesh.LoadSynchronous())
	{
		mDropPodMeshComponent->SetSkeletalMesh(mesh, true);
	}
	if (!HasAuthority())
	{
		return;
	}
	mDropPodSpawnLocation = GetActorLocation();
	if (GetOwner())
	{
		RequestSetupIntroSequence();
	}
	else
	{
		AddAsRepresentation();
	}
}

void AQPStartingPod::EndPlay(const EEndPlayReason::Type reason)
{
	if (reason == EEndPlayReason::Destroyed)
	{
		// Releases a player who is still in the pod.
		StopIntroSequence(true);
	}
	if (HasAuthority())
	{
		RemoveAsRepresentation();
	}
	Super::EndPlay(reason);
}

void AQPStartingPod::OnRep_Owner()
{
	Super::OnRep_Owner();
	if (GetOwner() && mLocalIntroSequenceState == NotStarted)
	{
		mPreviousOwner = GetOwner();
		RequestSetupIntroSequence();
	}
	else if (!GetOwner() && mPreviousOwner && IsIntroSequencePlaying())
	{
		SetOwner(Exchange(mPreviousOwner, nullptr));
		StopIntroSequence(true);
		SetOwner(nullptr);
	}
}

bool AQPStartingPod::IsIntroSequencePlaying() const
{
	return mLocalIntroSequenceState > NotStarted && mLocalIntroSequenceState < Ended;
}

AQPCharacterPlayer* AQPStartingPod::GetOwnerPlayer() const
{
	return Cast<AQPCharacterPlayer>(GetOwner());
}

// Stages of the intro

void AQPStartingPod::RequestSetupIntroSequence()
{
	if (mLocalIntroSequenceState == NotStarted)
	{
		mLocalIntroSequenceState = Playing;
		Local_SetupIntroSequence();
	}
}

void AQPStartingPod::RequestDropPodExit()
{
	if (mLocalIntroSequenceState == Playing)
	{
		mLocalIntroSequenceState = ExitedPod;
		Local_ExitDropPod();
	}
}

void AQPStartingPod::RequestAllowLookAround()
{
	if (mLocalIntroSequenceState == ExitedPod)
	{
		mLocalIntroSequenceState = LookingAround;
		Local_AllowLookAround();
	}
}

void AQPStartingPod::StopIntroSequence(bool stopsPlayer)
{
	RequestDropPodExit();
	RequestAllowLookAround();
	if (mLocalIntroSequenceState != LookingAround)
	{
		return;
	}
	mLocalIntroSequenceState = Ended;
	if (stopsPlayer && IsValid(mLevelSequenceActor.Get()))
	{
		mLevelSequenceActor->GetSequencePlayer()->Stop();
	}
	Local_EndIntroSequence();
	mLevelSequenceActor = nullptr;
	SetOwner(nullptr);
}

APlayerCameraManager* AQPStartingPod::GetCameraOf(const AQPCharacterPlayer* player)
{
	const APlayerController* const controller =
		player && player->IsLocallyControlled() ? player->GetController<APlayerController>() : nullptr;
	return controller ? controller->PlayerCameraManager.Get() : nullptr;
}

void AQPStartingPod::HideRest(const AQPCharacterPlayer* player, bool isHidden) const
{
	const AQPPlayerController* const controller = player->GetController<AQPPlayerController>();
	if (AQPHUD* const hud = controller ? controller->GetHUD<AQPHUD>() : nullptr)
	{
		hud->SetPartialSelvoMode(isHidden);
	}
	if (AQPProximitySubsystem* const surroundings = AQPProximitySubsystem::GetProximitySubsystem(this))
	{
		surroundings->SetActorHiddenInGame(isHidden);
	}
}

void AQPStartingPod::AllowNewPlayers(bool isAllowed) const
{
	const UNetlaceSubsystem* const online = UGameInstance::GetSubsystem<UNetlaceSubsystem>(GetGameInstance());
	const ULocalUserInfo* const user = online ? online->GetNetlaceState()->GetFirstUserInfo() : nullptr;
	if (USessionInformation* const session = user ? user->GetGameSession() : nullptr)
	{
		session->ApplyAllowNewMembers(isAllowed);
	}
}

/** Returns the camera's modifier of this class, and adds one if there is none. */
template <typename T>
static T* AddModifier(APlayerCameraManager& camera, TSubclassOf<T> type)
{
	UCameraModifier* const known = camera.FindCameraModifierByClass(type);
	return Cast<T>(known ? known : camera.AddNewCameraModifier(type));
}

void AQPStartingPod::Local_SetupIntroSequence_Implementation()
{
	AQPCharacterPlayer* const player = GetOwnerPlayer();
	if (!player)
	{
		return;
	}
	if (HasAuthority())
	{
		if (AQPPlayerState* const state = player->GetPlayerState<AQPPlayerState>())
		{
			state->UnmarkAsReceivedInitialItems();
		}
		AllowNewPlayers(false);
	}
	else
	{
		SetActorLocation(mDropPodSpawnLocation);
	}
	player->Internal_SetIntroSequenceStartingPod(this);

	player->Hold(EQPBodyHold::Pod);
	UCharacterMovementComponent* const movement = player->GetCharacterMovement();
	movement->bIgnoreClientMovementErrorChecksAndCorrection = true;
	movement->SetMovementMode(MOVE_Custom, uint8(ECustomMovementMode::CMM_Cinematic));
	player->AttachToActor(this, FAttachmentTransformRules::SnapToTargetIncludingScale);
	player->SetActorRelativeLocation(mDropPodAttachmentRelativeLocation);
	player->SetActorRelativeRotation(mCameraLockLookRotator);
	player->bUseControllerRotationPitch = false;
	player->bUseControllerRotationYaw = false;
	if (APlayerCameraManager* const camera = GetCameraOf(player))
	{
		mCameraModifierLimitFOV = AddModifier(*camera, mLimitFOVModifierClass);
		mCameraModifierLimitLook = AddModifier(*camera, mLimitLookModifierClass);
		if (mCameraModifierLimitFOV)
		{
			mCameraModifierLimitFOV->SetTargetFOV(mIntroSequencePlayerCameraFOV);
		}
		if (mCameraModifierLimitLook)
		{
			mCameraModifierLimitLook->SetDefaultLookRotator(player->GetActorRotation());
		}
		player->GetController()->SetControlRotation(player->GetActorRotation());
		HideRest(player, true);
	}

	ALevelSequenceActor* actor = nullptr;
	ULevelSequencePlayer* const sequence =
		ULevelSequencePlayer::CreateLevelSequencePlayer(this, mIntroLevelSequence.LoadSynchronous(), {}, actor);
	mLevelSequenceActor = actor;
	if (!sequence)
	{
		// Without a level sequence, the player could never leave the pod. Ends the intro immediately.
		StopIntroSequence(false);
		return;
	}
	Local_BindIntroLevelSequence(actor);
	sequence->OnFinished.AddUniqueDynamic(this, &AQPStartingPod::OnIntroSequenceEnded);
	sequence->Play();
}

void AQPStartingPod::Local_ExitDropPod_Implementation()
{
	AQPCharacterPlayer* const player = GetOwnerPlayer();
	if (!player)
	{
		return;
	}
	player->DetachFromActor(FDetachmentTransformRules::KeepWorldTransform);
	const AQPCharacterPlayer* const usual = player->GetClass()->GetDefaultObject<AQPCharacterPlayer>();
	player->bUseControllerRotationPitch = usual->bUseControllerRotationPitch;
	player->bUseControllerRotationYaw = usual->bUseControllerRotationYaw;
	player->SetActorRotation(GetExitRotation());
	AController* const controller = player->GetController();
	if (controller)
	{
		controller->SetControlRotation(GetExitRotation());
	}
	if (APlayerCameraManager* const camera = GetCameraOf(player))
	{
		controller->SetIgnoreLookInput(true);
		camera->RemoveCameraModifier(Exchange(mCameraModifierLimitLook, nullptr));
	}
}

void AQPStartingPod::Local_AllowLookAround_Implementation()
{
	if (AQPCharacterPlayer* const player = GetOwnerPlayer())
	{
		player->Release(EQPBodyHold::Pod, MOVE_Falling);
		// The seat may be below the ground. Teleporting finds a free place, so that the player does not fall through.
		player->TeleportTo(player->GetActorLocation(), player->GetActorRotation());
		player->GetCharacterMovement()->bIgnoreClientMovementErrorChecksAndCorrection = false;
		if (GetCameraOf(player))
		{
			player->GetController()->SetIgnoreLookInput(false);
		}
	}
	if (UQPCameraModifierLimitFOV* const view = Exchange(mCameraModifierLimitFOV, nullptr))
	{
		view->ResetTargetFOV();
	}
}

void AQPStartingPod::Local_EndIntroSequence_Implementation()
{
	AQPCharacterPlayer* const player = GetOwnerPlayer();
	AQPTutorialIntroManager* const intro = AQPTutorialIntroManager::Get(this);
	const bool isLocal = player && player->IsLocallyControlled();
	if (isLocal && intro)
	{
		intro->SetCanSkipTutorialIntro(false);
	}
	if (HasAuthority())
	{
		AllowNewPlayers(true);
		if (AQPPlayerState* const state = player ? player->GetPlayerState<AQPPlayerState>() : nullptr)
		{
			state->MarkAsReceivedInitialItems();
		}
		if (intro)
		{
			intro->IntroDone();
			intro->CompleteOnboardingStep(mPlanetFallOnboardingStep);
		}
		AddAsRepresentation();
	}
	if (isLocal)
	{
		HideRest(player, false);
	}
	if (player)
	{
		player->Internal_SetIntroSequenceStartingPod(nullptr);
	}
}

// Skipping the intro

void AQPStartingPod::AllowSkippingOnboarding(bool isAllowed)
{
	const AQPCharacterPlayer* const player = IsIntroSequencePlaying() ? GetOwnerPlayer() : nullptr;
	AQPTutorialIntroManager* const intro = AQPTutorialIntroManager::Get(this);
	if (!player || !player->IsLocallyControlled())
	{
		return;
	}
	if (intro)
	{
		intro->SetCanSkipTutorialIntro(isAllowed);
	}
	else
	{
		// On a client, the intro manager may arrive later than this pod.
		GetWorldTimerManager().SetTimerForNextTick(
			FTimerDelegate::CreateWeakLambda(this, [this, isAllowed] { AllowSkippingOnboarding(isAllowed); }));
	}
}

void AQPStartingPod::RequestSkipIntroSequence()
{
	// Called first, because the local function removes the pod's owner, and only the owner may call the server.
	Server_RequestSkipIntroSequence();
	Local_RequestSkipIntroSequence();
}

QP_SERVER_CALL(AQPStartingPod, Server_RequestSkipIntroSequence).EvenDead();
void AQPStartingPod::Server_RequestSkipIntroSequence_Implementation()
{
	if (!IsIntroSequencePlaying())
	{
		return;
	}
	const AQPCharacterPlayer* const player = GetOwnerPlayer();
	Multicast_SkipIntroSequence();
	if (player && !player->IsLocallyControlled())
	{
		Local_RequestSkipIntroSequence();
	}
}

void AQPStartingPod::Multicast_SkipIntroSequence_Implementation()
{
	TellOfSkip();
}

void AQPStartingPod::TellOfSkip()
{
	if (!Exchange(mHasToldOfSkip, true))
	{
		Local_SkipIntroSequence();
	}
}

void AQPStartingPod::Local_RequestSkipIntroSequence()
{
	if (!IsIntroSequencePlaying())
	{
		return;
	}
	AQPCharacterPlayer* const player = GetOwnerPlayer();
	TellOfSkip();
	StopIntroSequence(true);
	if (player)
	{
		Local_PostSkipIntroSequence(player);
	}
}

void AQPStartingPod::Local_PostSkipIntroSequence_Implementation(AQPCharacterPlayer* player)
{
	const FRotator exit = GetExitRotation();
	const FVector place = mDropPodSpawnLocation + exit.Vector().GetSafeNormal2D() * mSkipIntroForwardDistance;
	player->TeleportTo(place, exit, false, true);
	player->GetCharacterMovement()->SetMovementMode(MOVE_Walking);
	if (AController* const controller = player->GetController())
	{
		controller->SetControlRotation(exit);
	}
}

// The pod after the landing

void AQPStartingPod::GetDismantleDisqualifiers_Implementation(
	TArray<TSubclassOf<UQPConstructDisqualifier>>& out_dismantleDisqualifiers, const TArray<AActor*>& allSelectedActors) const
{
	if (IsIntroSequencePlaying())
	{
		out_dismantleDisqualifiers.AddUnique(UQPDDStartingPodInUse::StaticClass());
	}
}

void AQPStartingPod::GetDismantleRefund_Implementation(TArray<FInventoryStack>& out_refund, bool noBuildCostEnabled) const
{
	out_refund.Append(mDismantleStacks);
}

FVector AQPStartingPod::GetRefundSpawnLocationAndArea_Implementation(const FVector& aimHitLocation, float& out_radius) const
{
	out_radius = 1000.f;
	return aimHitLocation;
}

void AQPStartingPod::Dismantle_Implementation()
{
	if (Exchange(mIsDismantled, true))
	{
		return;
	}
	AQPTutorialIntroManager* const intro = HasAuthority() ? AQPTutorialIntroManager::Get(this) : nullptr;
	if (intro)
	{
		intro->OnDismantleDropPod();
	}
	TearOff();
	Destroy();
}

void AQPStartingPod::StartIsLookedAtForDismantle_Implementation(AQPCharacterPlayer* byCharacter)
{
	UQPOutlineComponent::ShowOutlineFor(byCharacter, this, EOutlineColor::OC_DISMANTLE);
}

void AQPStartingPod::StopIsLookedAtForDismantle_Implementation(AQPCharacterPlayer* byCharacter)
{
	UQPOutlineComponent::HideOutlineFor(byCharacter, this);
}
