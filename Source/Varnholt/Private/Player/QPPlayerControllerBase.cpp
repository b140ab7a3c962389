#include "Player/QPPlayerControllerBase.h"

#include "Buildables/QPBuildableSubsystem.h"
#include "Character/QPCharacterBase.h"
#include "Cheats/QPCheatManager.h"
#include "Engine/Player.h"
#include "Engine/World.h"
#include "EnhancedInputSubsystems.h"
#include "Environment/QPProximitySubsystem.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameSession.h"
#include "Framework/QPLocalPlayer.h"
#include "Framework/QPSubsystemClasses.h"
#include "GameFramework/Character.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/InputSettings.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUD.h"
#include "Interface/QPPopupWidget.h"
#include "Misc/CommandLine.h"
#include "Misc/Parse.h"
#include "Net/Replication.h"
#include "Online/QPAdminInterface.h"
#include "Player/QPInputLibrary.h"
#include "Player/QPPlayerInput.h"
#include "Player/QPPlayerState.h"
#include "Player/QPServerCall.h"
#include "Saving/QPSaveSystem.h"
#include "Settings/QPGameUserSettings.h"
#include "VarnholtLog.h"

AQPPlayerControllerBase::AQPPlayerControllerBase()
{
	CheatClass = UQPCheatManager::StaticClass();
}

QP_SERVER_CALL(AQPPlayerControllerBase, ServerAcknowledgePossession).EvenDead().FromAfar();
// Limits the distance to 200 m. Otherwise, a client could get actors from anywhere by reporting a false camera location.
QP_SERVER_CALL(AQPPlayerControllerBase, ServerUpdateCamera).EvenDead().PlacesWithin(20000).PerSecond(1000);

bool AQPPlayerControllerBase::MayCall(const UFunction& function, const void* parameters)
{
	return FServerCall::Admit(*this, function, parameters);
}

void AQPPlayerControllerBase::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPPlayerControllerBase, mAdminInterface, COND_OwnerOnly);
	DOREPLIFETIME_CONDITION(AQPPlayerControllerBase, mReplicatedCheatManager, COND_OwnerOnly);
}

void AQPPlayerControllerBase::BeginPlay()
{
	Super::BeginPlay();
	if (UQPLocalPlayer* const player = Cast<UQPLocalPlayer>(GetLocalPlayer()))
	{
		player->UpdatePresence();
	}
	UQPGameUserSettings* const settings = PlayerInput ? UQPGameUserSettings::GetQPGameUserSettings() : nullptr;
	if (settings)
	{
		FOptionUpdated listener;
		listener.BindDynamic(this, &AQPPlayerControllerBase::OnMouseSensitivityUpdated);
		settings->SubscribeToDynamicOptionUpdate(TEXT("QP.MouseSensitivity"), listener);
	}
}

void AQPPlayerControllerBase::Admin(const FString& command)
{
	if (!AQPGameSession::IsPlayerAdmin(this))
	{
		ClientMessage(TEXT("Only admins can do that"));
		return;
	}
	Server_Admin(command);
}

QP_SERVER_CALL(AQPPlayerControllerBase, Server_Admin).EvenDead().ForAdmins().MaxText(1000);
void AQPPlayerControllerBase::Server_Admin_Implementation(const FString& command)
{
	const AQPPlayerState* const admin = GetPlayerState<AQPPlayerState>();
	if (!admin || !Player)
	{
		return;
	}
	const FString id = admin->GetUniqueId().ToString();
	UE_LOG(LogGame, Display, TEXT("Admin: %s (%s): %s"), *admin->GetPlayerName(), *id, *command);
	const FString output = AQPGameSession::RunAdminCommand(*this, command);
	if (!output.IsEmpty())
	{
		UE_LOG(LogGame, Display, TEXT("Admin: %s (%s) [%s]: %s"), *admin->GetPlayerName(), *id, *command, *output);
		ClientMessage(FString::Printf(TEXT("Server: %s"), *output));
	}
}

void AQPPlayerControllerBase::OnAdminRightsGranted()
{
	if (!HasAuthority())
	{
		return;
	}
	FActorSpawnParameters parameters;
	parameters.Owner = this;
	parameters.SpawnCollisionHandlingOverride = ESpawnActorCollisionHandlingMethod::AlwaysSpawn;
	UClass* const type = UQPSubsystemClasses::Get()->mAdminInterfaceClass.LoadSynchronous();
	mAdminInterface = Cast<AQPAdminInterface>(GetWorld()->SpawnActor(type, nullptr, nullptr, parameters));
	check(mAdminInterface);
	if (AQPPlayerState* const player = GetPlayerState<AQPPlayerState>())
	{
		player->SetIsServerAdmin(true);
	}
	// Admins get cheats only if the host was started with -QPAllowCheats.
	AddCheats(FParse::Param(FCommandLine::Get(), TEXT("QPAllowCheats")));
}

void AQPPlayerControllerBase::OnAdminRightsRevoked()
{
	if (AQPPlayerState* const player = GetPlayerState<AQPPlayerState>())
	{
		player->SetIsServerAdmin(false);
	}
	if (mAdminInterface)
	{
		mAdminInterface->Destroy();
	}
	if (mReplicatedCheatManager)
	{
		mReplicatedCheatManager->TakeBack();
	}
	if (CheatManager)
	{
		RemoveReplicatedSubObject(CheatManager);
		CheatManager->MarkAsGarbage();
	}
	CheatManager = nullptr;
	mReplicatedCheatManager = nullptr;
}

void AQPPlayerControllerBase::AddCheats(bool force)
{
	Super::AddCheats(force);
	if (IsValid(CheatManager) && HasAuthority())
	{
		mReplicatedCheatManager = Cast<UQPCheatManager>(CheatManager);
		AddReplicatedSubObject(CheatManager);
	}
}

void AQPPlayerControllerBase::SetMouseSensitivity(float newSense)
{
	if (!PlayerInput)
	{
		return;
	}
	PlayerInput->SetMouseSensitivity(newSense);
	UInputSettings* const settings = UInputSettings::GetInputSettings();
	settings->AxisConfig = PlayerInput->AxisConfig;
	settings->SaveConfig();
	PlayerInput->SaveConfig();
	// Changes the class defaults, too, so that the setting applies to controllers that are created later.
	PlayerInput->GetClass()->GetDefaultObject<UPlayerInput>()->AxisConfig = PlayerInput->AxisConfig;
	if (UEnhancedInputLocalPlayerSubsystem* const actions =
			ULocalPlayer::GetSubsystem<UEnhancedInputLocalPlayerSubsystem>(GetLocalPlayer()))
	{
		actions->RequestRebuildControlMappings(FModifyContextOptions(), EInputMappingRebuildType::RebuildWithFlush);
	}
}

void AQPPlayerControllerBase::OnMouseSensitivityUpdated(FString cvar)
{
	SetMouseSensitivity(UQPGameUserSettings::GetQPGameUserSettings()->GetFloatOptionValue(cvar));
}

float AQPPlayerControllerBase::GetMouseSensitivityX() const
{
	return PlayerInput ? PlayerInput->GetMouseSensitivityX() : GetDefaultMouseSensitivityX();
}

float AQPPlayerControllerBase::GetMouseSensitivityY() const
{
	return PlayerInput ? PlayerInput->GetMouseSensitivityY() : GetDefaultMouseSensitivityY();
}

float AQPPlayerControllerBase::GetDefaultMouseSensitivityX() const
{
	return UInputSettings::GetDefaultPlayerInputClass()->GetDefaultObject<UPlayerInput>()->GetMouseSensitivityX();
}

float AQPPlayerControllerBase::GetDefaultMouseSensitivityY() const
{
	return UInputSettings::GetDefaultPlayerInputClass()->GetDefaultObject<UPlayerInput>()->GetMouseSensitivityY();
}

void AQPPlayerControllerBase::FlushPressedKeys()
{
	Super::FlushPressedKeys();
}

void AQPPlayerControllerBase::FlushMouseKeys()
{
	if (UQPPlayerInput* const input = Cast<UQPPlayerInput>(PlayerInput))
	{
		input->FlushMouseKeys();
	}
}

FText AQPPlayerControllerBase::GetKeyNameForAction(FName inAction, bool) const
{
	return UQPInputLibrary::GetInputActionNameAsText(const_cast<AQPPlayerControllerBase*>(this), inAction, true);
}

FText AQPPlayerControllerBase::GetKeyNameForUseAction() const
{
	return GetKeyNameForAction(TEXT("PlayerActions_Use"));
}

/** Range of the bandwidth that a client can request, in bytes per second. */
static constexpr int32 MinNetSpeed = 1800;
static constexpr int32 MaxNetSpeed = 1000000;

QP_SERVER_CALL(AQPPlayerControllerBase, Server_UpdateCappedBandwidth).EvenDead();
void AQPPlayerControllerBase::Server_UpdateCappedBandwidth_Implementation(int32 cap)
{
	SetNetSpeed(FMath::Clamp(cap, MinNetSpeed, MaxNetSpeed));
}

void AQPPlayerControllerBase::Client_UpdateCappedBandwidth_Implementation(int32 cap)
{
	if (GetDefault<UPlayer>()->ConfiguredInternetSpeed > cap)
	{
		SetNetSpeed(cap);
	}
}

void AQPPlayerControllerBase::EnablePlayerInput(bool enable)
{
	if (IsValid(PlayerInput) && enable != mPlayerInputEnabled)
	{
		mPlayerInputEnabled = enable;
		SetIgnoreMoveInput(!enable);
	}
}

void AQPPlayerControllerBase::ClientRestart_Implementation(APawn* NewPawn)
{
	const AQPHUD* const hud = GetHUD<AQPHUD>();
	UQPGameUI* const screen = hud ? hud->GetGameUI() : nullptr;
	if (screen)
	{
		// Closes all widgets, because they show the previous character and block some of the player's input.
		screen->PopAllWidgets();
	}
	Super::ClientRestart_Implementation(NewPawn);
	EnablePlayerInput(true);
	if (AQPCharacterBase* const body = Cast<AQPCharacterBase>(NewPawn); body && !body->IsAliveAndWell())
	{
		// The character died while a vehicle was the player's pawn, so the player was not notified yet.
		OnControlledCharacterDied(body);
	}
	if (screen && screen->GetPopup())
	{
		// ClientRestart has enabled the player's input. Disables it again, because the popup is still open.
		screen->GetPopup()->IgnoreInputAgain();
	}
}

void AQPPlayerControllerBase::OnControlledCharacterDied(ACharacter* character)
{
	check(character == GetPawn());
	EnablePlayerInput(false);
}

void AQPPlayerControllerBase::OnControlledCharacterRevived(ACharacter* character)
{
	check(character == GetPawn());
	EnablePlayerInput(true);
}

FString AQPPlayerControllerBase::GetPresenceString_Implementation() const
{
	FVector location;
	FRotator rotation;
	GetActorEyesViewPoint(location, rotation);
	const AQPProximitySubsystem* const proximity = AQPProximitySubsystem::GetProximitySubsystem(this);
	const AQPBuildableSubsystem* const buildings = AQPBuildableSubsystem::Get(GetWorld());
	const bool isNearBase =
		proximity && buildings && proximity->IsNearBase(location, 6500.f, buildings->GetNumFactoriesNeededForCloseCheck(), false);
	return isNearBase ? TEXT("Building a base") : TEXT("Exploring");
}

TScriptInterface<IQPSaveManagerInterface> AQPPlayerControllerBase::GetLocalSaveManager() const
{
	return UQPSaveSystem::Get(this);
}

TScriptInterface<IQPSaveManagerInterface> AQPPlayerControllerBase::GetMostRelevantSaveManager() const
{
	return HasAuthority() ? GetLocalSaveManager() : nullptr;
}
