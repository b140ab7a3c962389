#include "Character/QPCharacterPlayer.h"
#include "PlayerCamera.h"
#include "PlayerFlight.h"
#include "PlayerHazards.h"
#include "PlayerKeys.h"
#include "PlayerPortals.h"
#include "PlayerRevival.h"
#include "PlayerTubes.h"

#include "BuildGun/QPBuildGun.h"
#include "Camera/CameraComponent.h"
#include "CameraAnimationSequence.h"
#include "Character/QPCharacterMovementComponent.h"
#include "Components/CapsuleComponent.h"
#include "Components/PostProcessComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "Components/WidgetComponent.h"
#include "Engine/World.h"
#include "Equipment/QPHealthComponent.h"
#include "Equipment/QPMusicManager.h"
#include "Equipment/QPResourceMiner.h"
#include "Equipment/QPResourceScanner.h"
#include "Framework/QPGameState.h"
#include "GameFramework/SpringArmComponent.h"
#include "Interface/QPOutlineComponent.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Inventory/QPInventoryComponentTrash.h"
#include "Net/Replication.h"
#include "Player/QPPlayerCinematicDriver.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Player/QPServerCall.h"
#include "TimerManager.h"

constexpr float SecondsSafeAfterDeath = 5.f;

TMulticastDelegate<void(AQPCharacterPlayer*)> AQPCharacterPlayer::OnPlayerCreated;

// FromAfar accepts any object as the ground. This is safe, because the server simulates the move itself.
QP_SERVER_CALL(AQPCharacterPlayer, ServerMove).EvenDead().OnAnyPlayer().FromAfar().PerSecond(1000);

AQPCharacterPlayer::AQPCharacterPlayer(const FObjectInitializer& initializer)
	: Super(initializer.SetDefaultSubobjectClass<UQPCharacterMovementComponent>(CharacterMovementComponentName))
	, mKeys(MakeUnique<FKeys>(*this))
	, mTubes(MakeUnique<FTubes>(*this))
	, mPortals(MakeUnique<FPortals>(*this))
	, mFlight(MakeUnique<FFlight>(*this))
	, mCamera(MakeUnique<FCamera>(*this))
	, mRevival(MakeUnique<FRevival>(*this))
	, mHazards(MakeUnique<FHazards>(*this))
{
	mKeepBodyAfterDeath = true;
	GetCapsuleComponent()->SetCapsuleSize(55.f, 96.f);
	GetMesh1P()->SetOnlyOwnerSee(true);

	mSpringArmComponent = CreateDefaultSubobject<USpringArmComponent>(TEXT("CameraSpringArm"));
	mSpringArmComponent->SetupAttachment(GetCapsuleComponent());
	mSpringArmComponent->SetRelativeLocation(FVector(29, 0, 64));
	mSpringArmComponent->bUsePawnControlRotation = true;
	mSpringArmComponent->bInheritRoll = false;
	// Places the camera at the eyes.
	mSpringArmComponent->TargetArmLength = 0.f;
	mCameraComponent = CreateDefaultSubobject<UCameraComponent>(TEXT(" PlayerCamera "));
	mCameraComponent->SetupAttachment(mSpringArmComponent, USpringArmComponent::SocketName);
	mMesh3P = CreateDefaultSubobject<USkeletalMeshComponent>(TEXT("CharacterMesh3P"));
	mMesh3P->SetupAttachment(GetCapsuleComponent());
	mMesh3P->SetCollisionProfileName(TEXT("CharacterMesh"));
	mEmoteSkelMeshComp = CreateDefaultSubobject<USkeletalMeshComponent>(TEXT("EmoteSkelMeshComp"));
	mEmoteSkelMeshComp->SetupAttachment(GetCapsuleComponent());
	mPlayerNameWidgetComponent = CreateDefaultSubobject<UWidgetComponent>(TEXT("PlayerNameWidget"));
	mPlayerNameWidgetComponent->SetupAttachment(GetRootComponent());
	mPlayerNameWidgetComponent->SetRelativeLocation(FVector(0, 0, 120));
	mPlayerNameWidgetComponent->SetWidgetSpace(EWidgetSpace::Screen);
	mPlayerNameWidgetComponent->SetCollisionEnabled(ECollisionEnabled::NoCollision);

	mInventory = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("Inventory"));
	const auto createSlot = [this](const TCHAR* name, EEquipmentSlot place)
	{
		UQPInventoryComponentEquipment* const slot = CreateDefaultSubobject<UQPInventoryComponentEquipment>(name);
		slot->SetEquipmentSlotEnum(place);
		return slot;
	};
	mArmsEquipmentSlot = createSlot(TEXT("ArmSlot"), EEquipmentSlot::ES_ARMS);
	mBackEquipmentSlot = createSlot(TEXT("BackSlot"), EEquipmentSlot::ES_BACK);
	mLegsEquipmentSlot = createSlot(TEXT("LegsSlot"), EEquipmentSlot::ES_LEGS);
	mHeadEquipmentSlot = createSlot(TEXT("HeadSlot"), EEquipmentSlot::ES_HEAD);
	mBodyEquipmentSlot = createSlot(TEXT("BodySlot"), EEquipmentSlot::ES_BODY);
	mTrashSlot = CreateDefaultSubobject<UQPInventoryComponentTrash>(TEXT("TrashSlot"));
	mOutlineComponent = CreateDefaultSubobject<UQPOutlineComponent>(TEXT("OutlineComponent"));
	mOutlineComponent->SetupAttachment(GetRootComponent());
	mUploadInventory = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("UploadInventory"));
}

AQPCharacterPlayer::~AQPCharacterPlayer() = default;

void AQPCharacterPlayer::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPCharacterPlayer, mActiveEquipments);
	DOREPLIFETIME(AQPCharacterPlayer, mDrivenVehicle);
	DOREPLIFETIME(AQPCharacterPlayer, mCachedPlayerName);
	DOREPLIFETIME(AQPCharacterPlayer, mCachedPlayerCustomizationData);
	DOREPLIFETIME(AQPCharacterPlayer, mIsFlashlightOn);
	DOREPLIFETIME(AQPCharacterPlayer, mUploadTimer);
	DOREPLIFETIME_CONDITION(AQPCharacterPlayer, mResourceScanner, COND_OwnerOnly);
	DOREPLIFETIME_CONDITION(AQPCharacterPlayer, mBuildGun, COND_OwnerOnly);
	DOREPLIFETIME_CONDITION(AQPCharacterPlayer, mResourceMiner, COND_OwnerOnly);
	DOREPLIFETIME_CONDITION(AQPCharacterPlayer, mFoliagePickupProxy, COND_OwnerOnly);
	DOREPLIFETIME_CONDITION(AQPCharacterPlayer, mHolsteredEquipmentIndex, COND_OwnerOnly);
	DOREPLIFETIME_CONDITION(AQPCharacterPlayer, mActorPerceptionInfo, COND_OwnerOnly);
	DOREPLIFETIME_CONDITION(AQPCharacterPlayer, mIncomingAttackers, COND_OwnerOnly);
	DOREPLIFETIME_CONDITION(AQPCharacterPlayer, mRadiationIntensity, COND_OwnerOnly);
	DOREPLIFETIME_CONDITION(AQPCharacterPlayer, mRadiationDamageAngle, COND_OwnerOnly);
	DOREPLIFETIME_CONDITION(AQPCharacterPlayer, mRadiationImmunity, COND_OwnerOnly);
	DOREPLIFETIME_CONDITION(AQPCharacterPlayer, mInRadioactiveZone, COND_OwnerOnly);
	DOREPLIFETIME_CONDITION(AQPCharacterPlayer, mReplicatedIsSliding, COND_SimulatedOnly);
	DOREPLIFETIME_CONDITION(AQPCharacterPlayer, mPickupCounter, COND_SkipOwner);
	DOREPLIFETIME(AQPCharacterPlayer, mPendingHyperJunctionOutputConnection);
	DOREPLIFETIME_CONDITION(AQPCharacterPlayer, mIsCheatFlyingSaved, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPCharacterPlayer, mPortalData, COND_InitialOnly);
}

void AQPCharacterPlayer::PostActorCreated()
{
	Super::PostActorCreated();
	OnCreated();
}

void AQPCharacterPlayer::PostLoad()
{
	Super::PostLoad();
	if (!IsTemplate())
	{
		OnCreated();
	}
}

void AQPCharacterPlayer::OnCreated()
{
	SetUpInventories();
	ForEachComponent<UQPInventoryComponentEquipment>(false,
		[this](UQPInventoryComponentEquipment* slot)
		{
			slot->BindOnActiveEquipmentChanged(
				TDelegate<void(EEquipmentSlot)>::CreateUObject(this, &AQPCharacterPlayer::OnActiveEquipmentChangedInSlot));
		});
	OnPlayerCreated.Broadcast(this);
}

void AQPCharacterPlayer::PostInitializeComponents()
{
	if (mCinematicControlled)
	{
		SetupCinematicDriver();
	}
	Super::PostInitializeComponents();
}

void AQPCharacterPlayer::BeginPlay()
{
	Super::BeginPlay();
	const UQPPlayerSettings* const settings = UQPPlayerSettings::Get();
	mDefaultWalkHeadBobCameraAnim = settings->mDefaultWalkHeadBobCameraAnim.LoadSynchronous();
	mDefaultSprintHeadBobCameraAnim = settings->mDefaultSprintHeadBobCameraAnim.LoadSynchronous();
	mCamera->mForwardOffset = float(mSpringArmComponent->GetRelativeLocation().X);
	mCamera->ListenToSettings(true);
	if (mCamera->mMode == ECameraMode::ECM_None)
	{
		// Shows the meshes for third person until the camera has a mode.
		mCamera->ShowMeshes(false);
	}
	mCamera->Begin();
	if (GetLastSafeGroundPosition().IsZero())
	{
		// The character was not loaded from a save, so there are no positions yet.
		for (FVector& place : mLastSafeGroundPositions)
		{
			place = GetActorLocation();
		}
	}
	ConnectToCentralStorage();
	if (HasAuthority())
	{
		if (!IsCinematicControlled())
		{
			NotifyGameStatePlayerAdded();
		}
		ReturnToSeatOfSave();
		AddAsRepresentation();
		SpawnPersistentEquipment();
		if (IsPossessed())
		{
			ReEquipExistingEquipment();
		}
	}
	if (mPortalData.Valid)
	{
		OnPortalStateChanged(mPortalData);
	}
	UpdatePlayerCustomizationData();
	UpdatePlayerStatus();
	if (mCinematicDriver)
	{
		mCinematicDriver->OwnerBeginPlay();
	}
}

void AQPCharacterPlayer::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	mCamera->ListenToSettings(false);
	mRevival->BreakOff();
	DestroyCinematicDriver();
	if (HasAuthority())
	{
		RemoveAsRepresentation();
		DestroyPersistentEquipment();
	}
}

void AQPCharacterPlayer::NotifyGameStatePlayerAdded()
{
	if (AQPGameState* const gameState = AQPGameState::Find(GetWorld()))
	{
		gameState->NotifyPlayerAdded(this);
	}
	else if (!GetWorld()->GetGameState())
	{
		GetWorldTimerManager().SetTimerForNextTick(this, &AQPCharacterPlayer::NotifyGameStatePlayerAdded);
	}
}

void AQPCharacterPlayer::PossessedBy(AController* newController)
{
	check(HasAuthority());
	Super::PossessedBy(newController);
	AQPPlayerController* const controller = GetQPPlayerController();
	if (controller && controller->GetRespawningFromDeath())
	{
		mHealthComponent->ResetHealthFromDeath();
		const AQPPlayerState* const player = GetControllingPlayerState();
		controller->SetRespawnInvulnerabilityTime(player && player->GetPlayerRules().GodMode ? 0.f : SecondsSafeAfterDeath);
		controller->SetRespawningFromDeath(false);
	}
	TrySpawnInitialGear();
	ReEquipExistingEquipment();
	mCamera->Begin();
	GetQPMovementComponent()->ResumePipeHyper();
}

void AQPCharacterPlayer::UnPossessed()
{
	mFlight->Remember();
	if (HasAuthority() && !GetWorld()->bIsTearingDown)
	{
		// Puts away the build gun and the equipment in the hands. Otherwise, a player who returns would continue building.
		if (mArmsEquipmentSlot->GetEquipmentInInventory() != mArmsEquipmentSlot->GetEquipmentInSlot())
		{
			mArmsEquipmentSlot->SetOverrideEquipment(nullptr);
		}
		for (AQPEquipment* const equipment :
			TArray<AQPEquipment*>{mArmsEquipmentSlot->GetEquipmentInInventory(), mResourceScanner})
		{
			if (mActiveEquipments.Contains(equipment))
			{
				UnequipEquipment(equipment);
			}
		}
	}
	ClearBestUsableActor();
	mHazards->CountTimeInAir(false);
	GetQPMovementComponent()->ReleaseKeys();
	Super::UnPossessed();
}

void AQPCharacterPlayer::Native_OnLocallyPossessedChanged(bool isLocallyPossessed)
{
	Super::Native_OnLocallyPossessedChanged(isLocallyPossessed);
	GetQPMovementComponent()->ReleaseKeys();
	mKeys->Update(isLocallyPossessed);
	isLocallyPossessed ? mCamera->Begin() : mCamera->Leave();
	isLocallyPossessed ? SetupHUD() : RemoveHUD();
	if (isLocallyPossessed)
	{
		// Updates the screen, which may still show the radiation of the previous character.
		OnRep_InRadioActiveZone();
	}
}

void AQPCharacterPlayer::OnRep_IsPossessed()
{
	Super::OnRep_IsPossessed();
	UpdatePlayerStatus();
}

UQPCharacterMovementComponent* AQPCharacterPlayer::GetQPMovementComponent() const
{
	return GetCharacterMovement<UQPCharacterMovementComponent>();
}

void AQPCharacterPlayer::Tick(float deltaSeconds)
{
	Super::Tick(deltaSeconds);
	TickSliding();
	if (HasAuthority() && IsAliveAndWell())
	{
		TickHealthGeneration(deltaSeconds);
	}
	if (HasAuthority())
	{
		TickUploadTimer(deltaSeconds);
	}
	if (HasAuthority() || IsLocallyControlled())
	{
		UpdateBestUsableActor();
	}
	mHazards->TickWater();
	if (HasAuthority())
	{
		if (AQPPlayerController* const controller = GetQPPlayerController())
		{
			controller->TickRespawnInvulnerability(deltaSeconds);
		}
		TickSafeGround(deltaSeconds);
	}
	TickVisuals(deltaSeconds);
	if (IsLocallyControlled())
	{
		if (UQPMusicManager* const music = UQPMusicManager::Get(this))
		{
			music->UpdateIncomingAttackers(mIncomingAttackers);
		}
		mCamera->TickHeight(deltaSeconds);
		mKeys->mFramesAfterMenu = FMath::Max(0, mKeys->mFramesAfterMenu - 1);
	}
	TickPerception();
	mPortals->Tick();
	TellOfNewEquipment();
	if (mCinematicDriver)
	{
		mCinematicDriver->UpdateCinematicDriver(deltaSeconds);
	}
}

void AQPCharacterPlayer::TickVisuals(float deltaSeconds)
{
	TickFlashlight();
	if (!IsLocallyControlled())
	{
		return;
	}
	UpdateDamageIndicator(deltaSeconds);
	if (mTakeDamagePostProcess)
	{
		float& weight = mTakeDamagePostProcess->BlendWeight;
		weight = FMath::Clamp(weight - 2 * weight * deltaSeconds, 0.f, 1.f);
	}
	mCamera->Tick(deltaSeconds);
	UpdateWindAudio();
}

void AQPCharacterPlayer::GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const
{
	if (IsPlayerOnline())
	{
		Super::GetClearanceData_Implementation(out_data);
	}
}

void AQPCharacterPlayer::LeaveBehind()
{
	// TearOff only calls TornOff on clients, so the server calls it here.
	TornOff();
	TearOff();
	// Nobody can revive this body, and the player may already have another one.
	RemoveAsRepresentation();
}

void AQPCharacterPlayer::TornOff()
{
	Super::TornOff();
	mRevival->BreakOff();
	mKeepBodyAfterDeath = false;
	SetupDestroyTimer();
}

void AQPCharacterPlayer::OnMovementModeChanged(EMovementMode previousMode, uint8 previousCustomMode)
{
	Super::OnMovementModeChanged(previousMode, previousCustomMode);
	mHazards->CountTimeInAir(!GetCharacterMovement()->IsMovingOnGround());
	const EMovementMode mode = GetCharacterMovement()->MovementMode;
	if (mode == MOVE_Custom || (previousMode == MOVE_None && mode != MOVE_None && mode != MOVE_Flying))
	{
		// Ends free flight only in these cases, because other changes may be short corrections by the server.
		mFlight->Forget();
	}
	// Players in a hypertube see themselves in third person.
	const bool isInTube = GetQPMovementComponent()->IsInHyperPipe();
	const bool wasInTube = previousCustomMode == uint8(ECustomMovementMode::CMM_PipeHyper);
	if (isInTube != wasInTube && IsLocallyControlled())
	{
		TransitionToCameraMode(isInTube ? ECameraMode::ECM_ThirdPerson : ECameraMode::ECM_FirstPerson);
	}
}
