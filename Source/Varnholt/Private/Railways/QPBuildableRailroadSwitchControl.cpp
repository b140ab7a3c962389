#include "Railways/QPBuildableRailroadSwitchControl.h"

#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Character/QPCharacterPlayer.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Holograms/Logistics/QPRailroadSwitchControlHologram.h"
#include "Net/Replication.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

AQPBuildableRailroadSwitchControl::AQPBuildableRailroadSwitchControl()
{
	mHologramClass = AQPRailroadSwitchControlHologram::StaticClass();
	mSwitchComponent = CreateDefaultSubobject<UQPColoredInstanceMeshProxy>(TEXT("Switch Component"));
	mSwitchComponent->SetupAttachment(RootComponent);
}

void AQPBuildableRailroadSwitchControl::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildableRailroadSwitchControl, mControlledConnection);
	DOREPLIFETIME(AQPBuildableRailroadSwitchControl, mSwitchData);
	DOREPLIFETIME(AQPBuildableRailroadSwitchControl, mVisualState);
}

void AQPBuildableRailroadSwitchControl::BeginPlay()
{
	UQPBlueprintFunctionLibrary::AddStaticSignificance(this, this);
	Super::BeginPlay();
	if (!HasAuthority())
	{
		OnRep_ControlledConnection();
		OnRep_VisualState();
	}
	else if (IsValid(mControlledConnection.Get()))
	{
		FollowConnection();
	}
	else
	{
		Destroy();
	}
}

void AQPBuildableRailroadSwitchControl::EndPlay(const EEndPlayReason::Type reason)
{
	UQPBlueprintFunctionLibrary::RemoveStaticSignificance(this, this);
	Super::EndPlay(reason);
}

// Controlled switch

void AQPBuildableRailroadSwitchControl::SetControlledConnection(UQPRailroadTrackConnectionComponent* connection)
{
	if (IsValid(mControlledConnection.Get()))
	{
		mControlledConnection->SetSwitchControl(nullptr);
		mControlledConnection->mOnConnectionSwitchedDelegate.RemoveAll(this);
	}
	mControlledConnection = connection;
	MarkChanged(mControlledConnection);
	if (HasActorBegunPlay())
	{
		FollowConnection();
	}
}

void AQPBuildableRailroadSwitchControl::FollowConnection()
{
	const bool isValid = IsValid(mControlledConnection.Get());
	SetParentBuildableActor(isValid ? mControlledConnection->GetOwner() : nullptr);
	if (!isValid)
	{
		return;
	}
	mControlledConnection->SetSwitchControl(this);
	if (HasAuthority())
	{
		mControlledConnection->mOnConnectionSwitchedDelegate.RemoveAll(this);
		mControlledConnection->mOnConnectionSwitchedDelegate.AddUObject(
			this, &AQPBuildableRailroadSwitchControl::OnSwitchPositionChanged);
		OnSwitchPositionChanged(mControlledConnection->GetSwitchPosition(), mControlledConnection->GetNumSwitchPositions());
	}
}

void AQPBuildableRailroadSwitchControl::OnRep_ControlledConnection()
{
	if (HasActorBegunPlay())
	{
		FollowConnection();
	}
}

void AQPBuildableRailroadSwitchControl::OnSwitchPositionChanged(int32 newPosition, int32 numPositions)
{
	mSwitchData.Position = uint8(newPosition);
	mSwitchData.NumPositions = uint8(numPositions);
	MarkChanged(mSwitchData);
	UpdateVisuals();
}

void AQPBuildableRailroadSwitchControl::ToggleSwitchPosition()
{
	UQPRailroadTrackConnectionComponent* const connection = mControlledConnection;
	if (!IsValid(connection) || !connection->IsConnected())
	{
		return;
	}
	if (!connection->IsSwitchClear())
	{
		UE_LOG(LogRailroad, Log, TEXT("%s::ToggleSwitchPosition, position not toggled because the switch is not clear."),
			*GetName());
		return;
	}
	connection->SetSwitchPosition((connection->GetSwitchPosition() + 1) % connection->GetNumSwitchPositions());
	const UQPRailroadTrackConnectionComponent* const next = connection->GetConnection();
	UE_LOG(LogRailroad, Log, TEXT("%s::ToggleSwitchPosition, new position is %i, outgoing track is '%s'"), *GetName(),
		connection->GetSwitchPosition(), *GetNameSafe(next ? next->GetTrack() : nullptr));
}

// Visual state

void AQPBuildableRailroadSwitchControl::UpdateVisuals()
{
	constexpr int16 Left = 200;
	constexpr int16 Ahead = 100;
	constexpr int16 Right = 300;
	if (IsPlayingBuildEffect())
	{
		return;
	}
	constexpr int16 ofTwo[] = {Left, Right};
	constexpr int16 ofThree[] = {Left, Ahead, Right};
	const auto& [position, numPositions] = mSwitchData;
	const int16 state = position >= numPositions ? 0
						: numPositions == 2      ? ofTwo[position]
						: numPositions == 3      ? ofThree[position]
												 : 0;
	if (state != mVisualState)
	{
		mVisualState = state;
		MarkChanged(mVisualState);
		OnRep_VisualState();
	}
}

void AQPBuildableRailroadSwitchControl::OnRep_VisualState()
{
	if (HasActorBegunPlay() && mIsSignificant)
	{
		ApplyVisualState(mVisualState);
	}
}

void AQPBuildableRailroadSwitchControl::ApplyVisualState(int16 state)
{
	constexpr int32 PositionValue = 12;
	mSwitchComponent->SetShownValue(PositionValue, state);
}

void AQPBuildableRailroadSwitchControl::OnBuildEffectFinished()
{
	Super::OnBuildEffectFinished();
	UpdateVisualsNextTick();
}

void AQPBuildableRailroadSwitchControl::OnBuildEffectActorFinished()
{
	Super::OnBuildEffectActorFinished();
	UpdateVisualsNextTick();
}

void AQPBuildableRailroadSwitchControl::UpdateVisualsNextTick()
{
	GetWorldTimerManager().SetTimerForNextTick(this, HasAuthority() ? &AQPBuildableRailroadSwitchControl::UpdateVisuals
																	: &AQPBuildableRailroadSwitchControl::OnRep_VisualState);
}

void AQPBuildableRailroadSwitchControl::GainedSignificance_Implementation()
{
	mIsSignificant = true;
	ApplyVisualState(mVisualState);
}

void AQPBuildableRailroadSwitchControl::LostSignificance_Implementation()
{
	mIsSignificant = false;
	ApplyVisualState(0);
}

// Use and dismantling

void AQPBuildableRailroadSwitchControl::OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state)
{
	if (HasAuthority())
	{
		ToggleSwitchPosition();
	}
}

FText AQPBuildableRailroadSwitchControl::GetLookAtDecription_Implementation(
	AQPCharacterPlayer* byCharacter, const FUseState& state) const
{
	return FText::Format(
		FText::FromStringTable(TEXT("Transportation_UI"), TEXT("Trains/RailroadSwitch/LookAtDescription/Toggle/Pattern")),
		byCharacter->GetUseKeyName());
}

bool AQPBuildableRailroadSwitchControl::CanDismantle_Implementation() const
{
	const bool isNeeded = IsValid(mControlledConnection.Get()) && mControlledConnection->IsFacingSwitch();
	return !isNeeded && Super::CanDismantle_Implementation();
}

void AQPBuildableRailroadSwitchControl::Dismantle_Implementation()
{
	Super::Dismantle_Implementation();
	SetControlledConnection(nullptr);
}
