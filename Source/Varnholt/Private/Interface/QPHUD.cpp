#include "Interface/QPHUD.h"

#include "Character/QPCharacterPlayer.h"
#include "Cheats/QPCheatBoardWidget.h"
#include "Cheats/QPCheatManager.h"
#include "Components/InputComponent.h"
#include "Engine/GameViewportClient.h"
#include "Engine/Texture2D.h"
#include "Engine/World.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPInteractWidget.h"
#include "Player/QPPlayerController.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

void AQPHUD::PostInitializeComponents()
{
	Super::PostInitializeComponents();
	const AQPPlayerController* const player = Cast<AQPPlayerController>(PlayerOwner);
	if (player && player->IsRespawning())
	{
		ShowRespawnUI();
	}
}

void AQPHUD::BeginPlay()
{
	Super::BeginPlay();
	if (!mDefaultCrosshair)
	{
		mDefaultCrosshair = TSoftObjectPtr<UTexture2D>(
			FSoftObjectPath(TEXT("/Game/FirstPerson/Textures/FirstPersonCrosshair.FirstPersonCrosshair")))
								.LoadSynchronous();
	}
	mCustomCrosshair = mDefaultCrosshair;
	mCrosshairState = ECrosshairState::ECS_Default;
	if (UClass* const type = mGameUIClass.LoadSynchronous())
	{
		mGameUI = CreateWidget<UQPGameUI>(GetWorld(), type);
		if (mGameUI)
		{
			mGameUI->AddToViewport();
		}
	}
	UpdateCrosshair();
	GetWorldTimerManager().SetTimerForNextTick(this, &AQPHUD::AddHUDOfFirstPawn);
	RegisterCardinalCompassDirections();
	OnSetupBinds();
	mViewportResizedHandle = FViewport::ViewportResizedEvent.AddUObject(this, &AQPHUD::OnViewportResized);
}

void AQPHUD::Tick(float deltaSeconds)
{
	Super::Tick(deltaSeconds);
	UpdateCompassData(deltaSeconds);
}

void AQPHUD::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	if (mCheatBoard)
	{
		mCheatBoard->CloseCheatBoard();
	}
	FViewport::ViewportResizedEvent.Remove(mViewportResizedHandle);
}

void AQPHUD::OnViewportResized(FViewport*, uint32)
{
	OnViewportResizedEvent();
}

// Windows

UQPInteractWidget* AQPHUD::RequestInteractWidget(TSubclassOf<UQPInteractWidget> widgetClass, UObject* interactObject)
{
	const TObjectPtr<UUserWidget>* const cached = mCachedWidgets.Find(widgetClass.Get());
	UQPInteractWidget* widget = cached ? Cast<UQPInteractWidget>(cached->Get()) : nullptr;
	if (!widget)
	{
		widget = widgetClass ? CreateWidget<UQPInteractWidget>(PlayerOwner, widgetClass.Get()) : nullptr;
		if (!widget)
		{
			return nullptr;
		}
		if (widget->GetSupportsCaching())
		{
			mCachedWidgets.Add(widgetClass.Get(), widget);
		}
	}
	widget->mInteractObject = interactObject;
	return widget;
}

UUserWidget* AQPHUD::RequestWidget(TSubclassOf<UUserWidget> widgetClass)
{
	return mGameUI ? mGameUI->RequestWidget(widgetClass) : nullptr;
}

void AQPHUD::ReleaseWidget(UUserWidget* widgetToRelease)
{
	if (mGameUI)
	{
		mGameUI->ReleaseWidget(widgetToRelease);
	}
}

void AQPHUD::ToggleCheatBoard()
{
	if (mCheatBoard)
	{
		mCheatBoard->CloseCheatBoard();
		return;
	}
	const AQPPlayerController* const player = Cast<AQPPlayerController>(PlayerOwner);
	UQPCheatManager* const cheats = player ? player->GetCheatManager() : nullptr;
	if (UGameViewportClient* const viewport = cheats ? GetWorld()->GetGameViewport() : nullptr)
	{
		mCheatBoard = SNew(SQPCheatBoardWidget).CheatManager(cheats);
		viewport->AddViewportWidgetContent(mCheatBoard.ToSharedRef(), 10);
	}
}

// HUD of the pawn that the player controls

/** Adds the widget of a pawn that existed before this HUD. Called one tick after BeginPlay. */
void AQPHUD::AddHUDOfFirstPawn()
{
	AQPCharacterPlayer* const body = PlayerOwner && !mPawnHUD ? PlayerOwner->GetPawn<AQPCharacterPlayer>() : nullptr;
	if (body)
	{
		body->SetupHUD();
	}
}

void AQPHUD::AddPawnHUD(TSubclassOf<UUserWidget> widgetClass, APawn* pawn)
{
	if (mGameUI && PlayerOwner && (!pawn || pawn == PlayerOwner->GetPawn()))
	{
		mPawnHUD = widgetClass ? CreateWidget(PlayerOwner, widgetClass) : nullptr;
		mGameUI->AddPawnHUD(mPawnHUD);
		return;
	}
	GetWorldTimerManager().SetTimerForNextTick(FTimerDelegate::CreateWeakLambda(this,
		[this, widgetClass, isForAny = !pawn, body = TWeakObjectPtr<APawn>(pawn)]
		{
			if (isForAny || body.IsValid())
			{
				AddPawnHUD(widgetClass, body.Get());
			}
		}));
}

// Respawn screen

static const TCHAR* GetRoleText(const AActor& actor)
{
	return actor.HasAuthority() ? TEXT("Server") : TEXT("Client");
}

void AQPHUD::ShowRespawnUI()
{
	UClass* const type = mRespawnUIClass.LoadSynchronous();
	if (!type)
	{
		return;
	}
	if (mRespawnUI)
	{
		mRespawnUI->RemoveFromParent();
	}
	mRespawnUI = CreateWidget(GetWorld(), type);
	if (mRespawnUI)
	{
		mRespawnUI->AddToViewport(1);
	}
	if (PlayerOwner)
	{
		PlayerOwner->PopInputComponent(mRespawnInputComponent);
		mRespawnInputComponent = NewObject<UInputComponent>(this, TEXT("RespawnInputComponent"));
		mRespawnInputComponent->bBlockInput = true;
		PlayerOwner->PushInputComponent(mRespawnInputComponent);
		UE_LOG(LogGame, Verbose, TEXT("%s: Adding Blocking player input component for respawn."), GetRoleText(*this));
	}
}

void AQPHUD::CloseRespawnUI()
{
	if (mRespawnUI)
	{
		mRespawnUI->RemoveFromParent();
		mRespawnUI = nullptr;
	}
	if (mRespawnInputComponent && PlayerOwner)
	{
		PlayerOwner->PopInputComponent(mRespawnInputComponent);
		mRespawnInputComponent = nullptr;
		UE_LOG(LogGame, Verbose, TEXT("%s: Removing Blocking player input for respawn."), GetRoleText(*this));
	}
}

// Crosshair

UTexture2D* AQPHUD::GetCrosshairTexture() const
{
	UTexture2D* texture = nullptr;
	switch (mCrosshairState)
	{
	case ECrosshairState::ECS_Weapon:
		// Weapons draw their own crosshair.
		return nullptr;
	case ECrosshairState::ECS_GeneralUse:
		texture = mGeneralCrosshair;
		break;
	case ECrosshairState::ECS_PickUp:
		texture = mPickupCrosshair;
		break;
	case ECrosshairState::ECS_Vehicle:
		texture = mVehicleCrosshair;
		break;
	case ECrosshairState::ECS_Workbench:
		texture = mWorkbenchCrosshair;
		break;
	case ECrosshairState::ECS_Dismantle:
		texture = mDismantleCrosshair;
		break;
	case ECrosshairState::ECS_Build:
		texture = mBuildCrosshair;
		break;
	case ECrosshairState::ECS_Custom:
		texture = mCustomCrosshair;
		break;
	default:
		break;
	}
	return texture ? texture : mDefaultCrosshair.Get();
}

void AQPHUD::UpdateCrosshair()
{
	UTexture2D* const texture = GetCrosshairTexture();
	const FLinearColor color = mCrosshairState == ECrosshairState::ECS_Custom ? mCrosshairColor : FLinearColor::White;
	const bool isVisible = GetShowCrosshair() && IsValid(texture);
	mOnCrosshairUpdated.Broadcast(isVisible, texture, color);
	UE_LOG(LogHUD, Verbose, TEXT("OnCrosshairUpdated: %d - %s - %s"), isVisible, *GetNameSafe(texture), *color.ToString());
}

void AQPHUD::SetCrosshairState(ECrosshairState crosshairState)
{
	mCrosshairState = crosshairState;
	UpdateCrosshair();
}

void AQPHUD::SetShowCrossHair(bool showCrosshair)
{
	mShowCrosshair = showCrosshair;
	UpdateCrosshair();
}

void AQPHUD::SetForceHideCrossHair(bool forceHide)
{
	mForceHideCrosshair = forceHide;
	UpdateCrosshair();
}

void AQPHUD::SetCrustomCrosshairTexture_Implementation(UTexture2D* newTexture)
{
	mCustomCrosshair = newTexture;
	UpdateCrosshair();
}

void AQPHUD::UpdateCrosshairColorState_Implementation(const FLinearColor& newColor)
{
	mCrosshairColor = newColor;
	UpdateCrosshair();
}

void AQPHUD::UpdateCrosshairState_Implementation(AQPCharacterPlayer* player)
{
	if (player)
	{
		SetCrosshairState(player->GetActiveCrosshairState());
	}
}

// Hiding the HUD

void AQPHUD::SetHUDVisibility(bool hudVisibility)
{
	mHUDVisibility = hudVisibility;
	mOnHUDVisibilityChanged.Broadcast(hudVisibility);
	UpdateCrosshair();
}

void AQPHUD::SetSelvoMode(bool hideHUD)
{
	mSelvoMode = hideHUD;
	mForceHideCrosshair = hideHUD;
	mOnSelvoModeChanged.Broadcast(hideHUD);
	UpdateCrosshair();
}

void AQPHUD::SetPartialSelvoMode(bool hideHUD)
{
	mPartialSelvoMode = hideHUD;
	mForceHideCrosshair = hideHUD;
	mOnPartialSelvoModeChanged.Broadcast(hideHUD);
	UpdateCrosshair();
}

void AQPHUD::SetHiddenHUDMode(bool hideHUD)
{
	mHiddenHUDMode = hideHUD;
	mForceHideCrosshair = hideHUD;
	mOnHiddenHUDModeChanged.Broadcast(hideHUD);
	UpdateCrosshair();
}
