#include "Player/QPPlayerController.h"

#include "AkComponent.h"
#include "Buildables/QPLightweightBuildableRepProxy.h"
#include "Camera/PlayerCameraManager.h"
#include "Character/QPCharacterPlayer.h"
#include "Cheats/QPConsoleCommandManager.h"
#include "Engine/GameInstance.h"
#include "Engine/LocalPlayer.h"
#include "Engine/World.h"
#include "EnhancedInputSubsystems.h"
#include "Environment/Foliage/QPFoliageStateRepProxy.h"
#include "Environment/QPProximitySubsystem.h"
#include "Equipment/QPMusicManager.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameplayEvents.h"
#include "Framework/QPGameState.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUD.h"
#include "Metrovane.h"
#include "Misc/CoreDelegates.h"
#include "Net/Replication.h"
#include "NetlaceControllerComponent.h"
#include "Player/QPPlayerHotbar.h"
#include "Player/QPPlayerState.h"
#include "Player/QPRemoteCallObject.h"
#include "Progression/QPShoppingListComponent.h"
#include "SignalryControllerComponent.h"
#include "SignalrySubsystem.h"
#include "VarnholtLog.h"
#include "Vehicles/QPDriveablePawn.h"

TMulticastDelegate<void(AQPPlayerController*)> AQPPlayerController::PlayerControllerBegunPlay;
TMulticastDelegate<void(AQPPlayerController*, APawn*, APawn*)> AQPPlayerController::StaticOnControlledPawnChanged;

AQPPlayerController::AQPPlayerController()
{
	mSignalryComponent = CreateDefaultSubobject<USignalryControllerComponent>(TEXT("SignalryControllerComponent"));
	mNetlaceComponent = CreateDefaultSubobject<UNetlaceControllerComponent>(TEXT("UNetlaceControllerComponent"));
}

void AQPPlayerController::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPPlayerController, mRemoteCallObjects);
	DOREPLIFETIME(AQPPlayerController, mFoliageStateRepProxy);
	DOREPLIFETIME(AQPPlayerController, mLightweightBuildableRepProxy);
	DOREPLIFETIME(AQPPlayerController, mIsRespawning);
	DOREPLIFETIME(AQPPlayerController, mDedicatedServerPrivilegeLevel);
}

void AQPPlayerController::PostInitializeComponents()
{
	Super::PostInitializeComponents();
	mConsoleCommandManager = NewObject<UQPConsoleCommandManager>(this);
}

bool AQPPlayerController::ProcessConsoleExec(const TCHAR* line, FOutputDevice& output, UObject* executor)
{
	return Super::ProcessConsoleExec(line, output, executor) ||
		   (mConsoleCommandManager && mConsoleCommandManager->ProcessConsoleExec(line, output, executor));
}

void AQPPlayerController::BeginPlay()
{
	Super::BeginPlay();
	if (IsLocalController())
	{
		StartForLocalPlayer();
	}
	else if (HasAuthority())
	{
		FActorSpawnParameters parameters;
		parameters.Owner = this;
		mFoliageStateRepProxy = GetWorld()->SpawnActor<AQPFoliageStateRepProxy>(parameters);
		mLightweightBuildableRepProxy = GetWorld()->SpawnActor<AQPLightweightBuildableRepProxy>(parameters);
	}
	StartMapAreaCheck();
	PlayerControllerBegunPlay.Broadcast(this);
}

void AQPPlayerController::StartForLocalPlayer()
{
	if (UQPMusicManager* const music = UQPMusicManager::Get(this))
	{
		music->OnPlayerControllerBeginPlay(this);
	}
	if (!mMovementWindComp)
	{
		mMovementWindComp = OnSetupMovementWind();
		if (mMovementWindComp)
		{
			mMovementWindComp->bAutoDestroy = false;
			StartMovementWind();
		}
	}
	mProximitySubsystem = AQPProximitySubsystem::GetProximitySubsystem(this);
	if (mProximitySubsystem)
	{
		mProximitySubsystem->SetOwner(this);
		mProximitySubsystem->SetupPlayerBinds(this);
	}
	ListenForOnOnboardingStepUpdated();
	SubscribeToFOV();
	FCoreDelegates::OnlineOverlayStateChanged.AddUObject(this, &AQPPlayerController::OnSystemUIOverlayStateChanged);
}

void AQPPlayerController::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	for (AActor* const proxy : TArray<AActor*>{mFoliageStateRepProxy, mLightweightBuildableRepProxy})
	{
		if (HasAuthority() && proxy)
		{
			proxy->Destroy();
		}
	}
	if (IsLocalController())
	{
		if (UMetrovane* const telemetry = UQPGameInstance::GetTelemetryInstanceFromWorld(GetWorld()))
		{
			telemetry->SetStateString(TEXT("biome"), TEXT("NULL"));
		}
		FCoreDelegates::OnlineOverlayStateChanged.RemoveAll(this);
		if (auto* const keys = ULocalPlayer::GetSubsystem<UEnhancedInputLocalPlayerSubsystem>(GetLocalPlayer()))
		{
			// Disables all input contexts. Otherwise, those for photo mode or for dead players could stay enabled in the next world.
			keys->ClearAllMappings();
		}
	}
}

void AQPPlayerController::OnSystemUIOverlayStateChanged(bool isOpen)
{
	UE_LOG(LogGame, Log, TEXT("OnSystemUIOverlayStateChanged %d"), isOpen);
	// Releases all keys, because a key that is released while the overlay is open would stay pressed.
	FlushPressedKeys();
}

bool AQPPlayerController::IsConnectedToDedicatedServer() const
{
	return GetWorld()->GetNetMode() == NM_Client && mDedicatedServerPrivilegeLevel != EPrivilegeLevel::None;
}

void AQPPlayerController::SetDSPrivilegeLevel(EPrivilegeLevel level)
{
	mDedicatedServerPrivilegeLevel = level;
	ForceNetUpdate();
}

// Tick functions for the local player

void AQPPlayerController::PlayerTick(float deltaTime)
{
	Super::PlayerTick(deltaTime);
	if (GetPawn())
	{
		CheckSpeed(deltaTime);
	}
	UpdateMovementWind(deltaTime);
	mLookInputDelayTimer = FMath::Max(mLookInputDelayTimer - deltaTime, 0.f);
	if (mIsInMapMarkerMode)
	{
		UpdateHoveredMapMarker();
	}
	const AQPPlayerState* const player = GetPlayerState<AQPPlayerState>();
	if (UQPPlayerHotbar* const hotbar = player ? player->GetActiveHotbar() : nullptr)
	{
		hotbar->UpdateActiveHotbar(this);
	}
	FVector location;
	FRotator rotation;
	GetPlayerViewPoint(location, rotation);
	FCoreDelegates::ZRT_PlayerLocationChanged.Broadcast(location, rotation);
}

void AQPPlayerController::CheckSpeed(float deltaTime)
{
	// The server's corrections can slow the pawn down for some frames. It has not reached the speed again afterwards.
	constexpr float LongestCorrection = 1.f;
	const float speed = float(GetPawn()->GetVelocity().Size());
	const bool isFast = speed >= mSpeedToReachForAchievement;
	if (isFast && mSecondsBelowSpeed > LongestCorrection)
	{
		USignalrySubsystem::Tell(GetGameInstance(), QPGameplayEvents::SpeedTargetReachedForAchievement, {this});
	}
	mSecondsBelowSpeed = isFast ? 0.f : mSecondsBelowSpeed + deltaTime;
	mIdleTime = speed >= 1.f ? 0.f : mIdleTime + deltaTime;
}

void AQPPlayerController::StartMovementWind()
{
	if (GetPawn() && mMovementWindComp && !mMovementWindComp->HasActiveEvents())
	{
		mMovementWindComp->PostAssociatedAkEvent();
	}
}

void AQPPlayerController::UpdateMovementWind(float deltaTime)
{
	if (!GetPawn() || !mMovementWindComp)
	{
		mMovementWindVelocity = FVector::ZeroVector;
		if (mMovementWindComp && mMovementWindComp->HasActiveEvents())
		{
			mMovementWindComp->Stop();
		}
		return;
	}
	// In the air, the wind is louder than at the same speed on the ground, and gets louder with time.
	FVector velocity = GetPawn()->GetVelocity();
	if (mTimeInAir > 1.2f)
	{
		velocity *= FMath::Min(mTimeInAir, 2.f);
	}
	mMovementWindVelocity += (velocity - mMovementWindVelocity) * (deltaTime > 0.125f ? 1.f : 8.f * deltaTime);
	const float speed = float(mMovementWindVelocity.Size());
	// While the player accelerates, the wind is louder than at a constant speed.
	mSmoothedWindSpeed += (speed - mSmoothedWindSpeed) * 0.5f * deltaTime;
	const float gain = FMath::Max(speed - mSmoothedWindSpeed - 1.f, 0.f);

	const UCharacterMovementComponent* const movement = Cast<UCharacterMovementComponent>(GetPawn()->GetMovementComponent());
	const bool isInAir = movement && (movement->IsFalling() || movement->IsFlying());
	mTimeInAir = isInAir ? mTimeInAir + deltaTime : 0.f;

	mMovementWindComp->SetWorldLocation(GetPawnLocation() + mMovementWindVelocity.GetSafeNormal() * 180);
	mMovementWindComp->SetRTPCValue(nullptr, speed + gain, 50, TEXT("MoveWindSpeed"));
}

void AQPPlayerController::OnPossess(APawn* pawn)
{
	Super::OnPossess(pawn);
	if (AQPCharacterPlayer* const body = Cast<AQPCharacterPlayer>(pawn); body && !mIsRespawning)
	{
		body->SetPlayerFlyingOnSpawn();
	}
	UpdateShoppingList();
}

void AQPPlayerController::OnUnPossess()
{
	Super::OnUnPossess();
	UpdateShoppingList();
}

void AQPPlayerController::UpdateShoppingList() const
{
	const AQPPlayerState* const player = GetPlayerState<AQPPlayerState>();
	if (player && player->GetShoppingListComponent())
	{
		player->GetShoppingListComponent()->UpdateShoppingList();
	}
}

void AQPPlayerController::SetPawn(APawn* pawn)
{
	StaticOnControlledPawnChanged.Broadcast(this, GetPawn(), pawn);
	Super::SetPawn(pawn);
	if (IsLocalController())
	{
		PawnChanged.Broadcast(pawn);
		StartMovementWind();
		if (pawn)
		{
			// A player with a new pawn is no longer dead. Disables the input context for dead players.
			SetMappingContextBound(mMappingContextDead, false, 0);
		}
	}
	if (pawn && mIsRespawning)
	{
		// Moves the view immediately. Otherwise it would travel from the old character to the new one.
		if (PlayerCameraManager)
		{
			FMinimalViewInfo view = PlayerCameraManager->GetCameraCacheView();
			view.Location = pawn->GetActorLocation();
			PlayerCameraManager->SetCameraCachePOV(view);
		}
		OnRep_IsRespawning();
	}
}

void AQPPlayerController::ClientRestart_Implementation(APawn* NewPawn)
{
	Super::ClientRestart_Implementation(NewPawn);
	// The base function has enabled all input. Disables it again if the new pawn is inside a portal.
	mIgnoresInputForPortal = false;
	AQPCharacterPlayer* const body = Cast<AQPCharacterPlayer>(NewPawn);
	OnControlledCharacterPortalStateChanged(body, body && body->IsInPortal());
}

void AQPPlayerController::OnControlledCharacterPortalStateChanged(AQPCharacterPlayer* character, bool isInPortal)
{
	SetMappingContextBound(mMappingContextInPortal, isInPortal, ModePriority + 1);
	if (Exchange(mIgnoresInputForPortal, isInPortal) != isInPortal)
	{
		SetIgnoreMoveInput(isInPortal);
		SetIgnoreLookInput(isInPortal);
	}
	const AQPHUD* const hud = GetHUD<AQPHUD>();
	if (isInPortal && hud && hud->GetGameUI())
	{
		hud->GetGameUI()->PopAllWidgets();
	}
}

void AQPPlayerController::Client_NotifyHitFeedback_Implementation(
	EHitFeedbackType feedbackType, AActor* damageCauser, AQPCharacterBase* hitCharacter)
{
	AQPHUD* const hud = GetHUD<AQPHUD>();
	if (!IsValid(hud))
	{
		return;
	}
	switch (feedbackType)
	{
	case EHitFeedbackType::Normal:
		hud->NotifyHitFeedbackNormal(hitCharacter, damageCauser);
		hud->mOnHitFeedbackNormal.Broadcast(hitCharacter, damageCauser);
		break;
	case EHitFeedbackType::WeakSpot:
		hud->NotifyHitFeedbackWeakSpot(hitCharacter, damageCauser);
		hud->mOnHitFeedbackWeakSpot.Broadcast(hitCharacter, damageCauser);
		break;
	case EHitFeedbackType::Armor:
		hud->NotifyNotifyHitFeedbackArmor(hitCharacter, damageCauser);
		hud->mOnHitFeedbackArmor.Broadcast(hitCharacter, damageCauser);
		break;
	}
}

AQPCharacterBase* AQPPlayerController::GetControlledCharacter() const
{
	const AQPDriveablePawn* const vehicle = GetPawn<AQPDriveablePawn>();
	return vehicle ? vehicle->GetDriver() : GetPawn<AQPCharacterBase>();
}

FVector AQPPlayerController::GetPawnLocation() const
{
	return GetPawn() ? GetPawn()->GetActorLocation() : FVector::ZeroVector;
}

UQPRemoteCallObject* AQPPlayerController::RegisterRemoteCallObjectClass(TSubclassOf<UQPRemoteCallObject> inClass)
{
	UQPRemoteCallObject* const known = GetRemoteCallObjectOfClass(inClass);
	if (IsValid(known))
	{
		return known;
	}
	UQPRemoteCallObject* const object = NewObject<UQPRemoteCallObject>(this, inClass);
	AddReplicatedSubObject(object);
	mRemoteCallObjects.Add(object);
	return object;
}

UQPRemoteCallObject* AQPPlayerController::GetRemoteCallObjectOfClass(TSubclassOf<UQPRemoteCallObject> inClass) const
{
	check(inClass);
	for (UQPRemoteCallObject* const object : mRemoteCallObjects)
	{
		if (object && object->IsA(inClass))
		{
			return object;
		}
	}
	return nullptr;
}
