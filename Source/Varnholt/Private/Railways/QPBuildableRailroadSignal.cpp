#include "Railways/QPBuildableRailroadSignal.h"

#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Holograms/Logistics/QPRailroadSignalHologram.h"
#include "Net/Replication.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

using FConnections = TArray<TObjectPtr<UQPRailroadTrackConnectionComponent>>;

template <typename EnumType>
static FString GetEnumName(EnumType value)
{
	return StaticEnum<EnumType>()->GetDisplayNameTextByValue(int64(value)).ToString();
}

AQPBuildableRailroadSignal::AQPBuildableRailroadSignal()
{
	mHologramClass = AQPRailroadSignalHologram::StaticClass();
	mSignalComponent = CreateDefaultSubobject<UQPColoredInstanceMeshProxy>(TEXT("Signal Component"));
	mSignalComponent->SetupAttachment(RootComponent);
	mSignalComponent->SetCollisionProfileName(TEXT("BuildingMesh"));
}

void AQPBuildableRailroadSignal::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildableRailroadSignal, mAspect);
	DOREPLIFETIME(AQPBuildableRailroadSignal, mBlockValidation);
	DOREPLIFETIME(AQPBuildableRailroadSignal, mVisualState);
}

// Lifecycle

void AQPBuildableRailroadSignal::BeginPlay()
{
	if (mDrawDebugVisualState)
	{
		mIsSignificant = true;
	}
	else
	{
		UQPBlueprintFunctionLibrary::AddStaticSignificance(this, this);
	}
	Super::BeginPlay();
	if (!HasAuthority())
	{
		ApplyVisualState(mVisualState);
		return;
	}
	UpdateConnections();
	OnBlockChanged();
	if (AQPRailroadSubsystem* const railways = AQPRailroadSubsystem::Get(GetWorld()))
	{
		railways->AddSignal(this);
	}
	if (mDrawDebugVisualState)
	{
		OnDrawDebugVisualState();
	}
}

void AQPBuildableRailroadSignal::EndPlay(const EEndPlayReason::Type reason)
{
	if (!mDrawDebugVisualState)
	{
		UQPBlueprintFunctionLibrary::RemoveStaticSignificance(this, this);
	}
	Super::EndPlay(reason);
}

void AQPBuildableRailroadSignal::Destroyed()
{
	DisconnectSignal();
	Super::Destroyed();
}

void AQPBuildableRailroadSignal::Dismantle_Implementation()
{
	// The actor exists for a moment longer, but trains must not see the signal any more.
	DisconnectSignal();
	Super::Dismantle_Implementation();
}

FVector AQPBuildableRailroadSignal::GetRefundSpawnLocationAndArea_Implementation(
	const FVector& aimHitLocation, float& out_radius) const
{
	const FVector onTrack = Super::GetRefundSpawnLocationAndArea_Implementation(aimHitLocation, out_radius);
	const FVector pole = GetComponentsBoundingBox(true).GetCenter();
	return FVector(pole.X, pole.Y, onTrack.Z);
}

void AQPBuildableRailroadSignal::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	const auto isNull = [](const auto& connection) { return !connection; };
	WarnOfLoadedNulls(mGuardedConnections.RemoveAll(isNull), TEXT("mGuardedConnections"));
	WarnOfLoadedNulls(mObservedConnections.RemoveAll(isNull), TEXT("mObservedConnections"));
	if (mOwningConnection)
	{
		AddGuardedConnection(mOwningConnection);
		mOwningConnection = nullptr;
	}
}

void AQPBuildableRailroadSignal::DisconnectSignal()
{
	if (!HasAuthority())
	{
		return;
	}
	if (const TSharedPtr<FQPRailroadSignalBlock> block = mObservedBlock.Pin())
	{
		block->mOnBlockChangedDelegate.Remove(mBlockChangedHandle);
	}
	mObservedBlock = nullptr;
	if (AQPRailroadSubsystem* const railways = AQPRailroadSubsystem::Get(GetWorld()))
	{
		railways->RemoveSignal(this);
	}
	for (UQPRailroadTrackConnectionComponent* const connection : mGuardedConnections)
	{
		if (connection && connection->GetFacingSignal() == this)
		{
			connection->SetFacingSignal(nullptr);
		}
	}
	for (UQPRailroadTrackConnectionComponent* const connection : mObservedConnections)
	{
		if (connection && connection->GetTrailingSignal() == this)
		{
			connection->SetTrailingSignal(nullptr);
		}
	}
	mGuardedConnections.Empty();
	mObservedConnections.Empty();
}

// Track connections

void AQPBuildableRailroadSignal::AddGuardedConnection(UQPRailroadTrackConnectionComponent* connection)
{
	check(connection);
	connection->SetFacingSignal(this);
	mGuardedConnections.AddUnique(connection);
}

void AQPBuildableRailroadSignal::AddObservedConnection(UQPRailroadTrackConnectionComponent* connection)
{
	check(connection);
	connection->SetTrailingSignal(this);
	mObservedConnections.AddUnique(connection);
}

TArray<UQPRailroadTrackConnectionComponent*> AQPBuildableRailroadSignal::GetGuardedConnections() const
{
	return TArray<UQPRailroadTrackConnectionComponent*>(mGuardedConnections);
}

TArray<UQPRailroadTrackConnectionComponent*> AQPBuildableRailroadSignal::GetObservedConnections() const
{
	return TArray<UQPRailroadTrackConnectionComponent*>(mObservedConnections);
}

static bool IsGone(const UQPRailroadTrackConnectionComponent* connection)
{
	return !IsValid(connection) || !IQPDismantleInterface::IsStillThere(connection->GetOwner());
}

bool AQPBuildableRailroadSignal::HasTrack() const
{
	const auto isThere = [](const UQPRailroadTrackConnectionComponent* connection) { return !IsGone(connection); };
	return mGuardedConnections.ContainsByPredicate(isThere) || mObservedConnections.ContainsByPredicate(isThere);
}

bool AQPBuildableRailroadSignal::TryJoin(UQPRailroadTrackConnectionComponent* end)
{
	// Allows small differences, because a new track that a player builds beside the signal does not meet the signal's location exactly.
	constexpr double Reach = 100;
	constexpr double SameWay = 0.9;
	const double way = end->GetForwardVector() | GetActorForwardVector();
	if (end->IsConnected() || FMath::Abs(way) < SameWay || FVector::Dist(end->GetConnectorLocation(), GetActorLocation()) > Reach)
	{
		return false;
	}
	way > 0 ? AddGuardedConnection(end) : AddObservedConnection(end);
	return true;
}

void AQPBuildableRailroadSignal::UpdateConnections()
{
	mGuardedConnections.RemoveAll(&IsGone);
	mObservedConnections.RemoveAll(&IsGone);
	// Guarded connections are on one side of the signal, observed ones on the other. Adds the connections of newly built tracks.
	for (UQPRailroadTrackConnectionComponent* const connection : mGuardedConnections)
	{
		// Needed after a save was loaded, because a signal saves its connections, but a connection does not save its signal.
		connection->SetFacingSignal(this);
		for (UQPRailroadTrackConnectionComponent* const other : connection->GetConnections())
		{
			if (!IsGone(other))
			{
				AddObservedConnection(other);
			}
		}
	}
	for (UQPRailroadTrackConnectionComponent* const connection : mObservedConnections)
	{
		connection->SetTrailingSignal(this);
		for (UQPRailroadTrackConnectionComponent* const other : connection->GetConnections())
		{
			if (!IsGone(other))
			{
				AddGuardedConnection(other);
			}
		}
	}
}

// Signal block, server only

void AQPBuildableRailroadSignal::SetObservedBlock(const TWeakPtr<FQPRailroadSignalBlock>& block)
{
	if (const TSharedPtr<FQPRailroadSignalBlock> oldBlock = mObservedBlock.Pin())
	{
		oldBlock->mOnBlockChangedDelegate.Remove(mBlockChangedHandle);
	}
	mObservedBlock = block;
	if (const TSharedPtr<FQPRailroadSignalBlock> newBlock = mObservedBlock.Pin())
	{
		if (mIsPathSignal && !newBlock->IsPathBlock())
		{
			newBlock->SetIsPathBlock(true);
		}
		mBlockChangedHandle = newBlock->mOnBlockChangedDelegate.AddUObject(this, &AQPBuildableRailroadSignal::OnBlockChanged);
	}
}

void AQPBuildableRailroadSignal::OnBlockChanged()
{
	UpdateAspect();
	UpdateBlockValidation();
	UpdateDirectionality();
}

void AQPBuildableRailroadSignal::UpdateAspect()
{
	const TSharedPtr<FQPRailroadSignalBlock> block = mObservedBlock.Pin();
	const ERailroadSignalAspect aspect = block && block->GetBlockValidation() == ERailroadBlockValidation::RBV_Valid
											 ? block->GetAspectFor(this)
											 : ERailroadSignalAspect::RSA_Stop;
	if (aspect != mAspect)
	{
		UE_LOG(LogRailroad, Verbose, TEXT("UpdateAspect, aspect changed for '%s', '%s' to '%s'."), *GetName(),
			*GetEnumName(mAspect), *GetEnumName(aspect));
		mAspect = aspect;
		MarkChanged(mAspect);
		mOnAspectChangedDelegate.Broadcast(mAspect);
		UpdateVisuals();
	}
}

void AQPBuildableRailroadSignal::UpdateBlockValidation()
{
	const TSharedPtr<FQPRailroadSignalBlock> block = mObservedBlock.Pin();
	const ERailroadBlockValidation validation = block ? block->GetBlockValidation() : ERailroadBlockValidation::RBV_Unvalidated;
	if (validation != mBlockValidation)
	{
		UE_LOG(LogRailroad, Verbose, TEXT("UpdateBlockValidation, validation changed for '%s', '%s' to '%s'."), *GetName(),
			*GetEnumName(mBlockValidation), *GetEnumName(validation));
		mBlockValidation = validation;
		MarkChanged(mBlockValidation);
		mOnBlockValidationChangedDelegate.Broadcast(mBlockValidation);
		UpdateVisuals();
	}
}

void AQPBuildableRailroadSignal::UpdateDirectionality()
{
	const bool isBiDirectional = mObservedConnections.ContainsByPredicate(
		[](const UQPRailroadTrackConnectionComponent* connection) { return connection && connection->GetFacingSignal(); });
	if (isBiDirectional != mIsBiDirectional)
	{
		UE_LOG(LogRailroad, Verbose, TEXT("UpdateDirectionality, bi-directional changed for '%s', '%d' to '%d'."), *GetName(),
			mIsBiDirectional, isBiDirectional);
		mIsBiDirectional = isBiDirectional;
		UpdateVisuals();
	}
}

// Lamps

void AQPBuildableRailroadSignal::UpdateVisuals()
{
	constexpr int16 Invalid = 111;
	constexpr int16 Clear = 30;
	constexpr int16 Stop = 200;
	constexpr int16 OneWay = 2;
	if (IsPlayingBuildEffect())
	{
		return;
	}
	const int16 state =
		mBlockValidation != ERailroadBlockValidation::RBV_Valid
			? Invalid
			: int16((mAspect == ERailroadSignalAspect::RSA_Clear ? Clear : Stop) + (mIsBiDirectional ? 0 : OneWay));
	if (state == mVisualState)
	{
		return;
	}
	mVisualState = state;
	MarkChanged(mVisualState);
	if (mIsSignificant)
	{
		OnRep_VisualState();
		if (mDrawDebugVisualState)
		{
			OnDrawDebugVisualState();
		}
	}
}

void AQPBuildableRailroadSignal::OnRep_VisualState()
{
	if (HasActorBegunPlay() && mIsSignificant)
	{
		ApplyVisualState(mVisualState);
		OnVisualStateChanged();
	}
}

void AQPBuildableRailroadSignal::ApplyVisualState(int16 state)
{
	constexpr int32 LampsValue = 12;
	mSignalComponent->SetShownValue(LampsValue, state);
}

void AQPBuildableRailroadSignal::OnBuildEffectFinished()
{
	Super::OnBuildEffectFinished();
	UpdateVisualsNextTick();
}

void AQPBuildableRailroadSignal::OnBuildEffectActorFinished()
{
	Super::OnBuildEffectActorFinished();
	UpdateVisualsNextTick();
}

void AQPBuildableRailroadSignal::UpdateVisualsNextTick()
{
	// The server calculates the state of the lamps. Clients show the replicated state.
	GetWorldTimerManager().SetTimerForNextTick(
		this, HasAuthority() ? &AQPBuildableRailroadSignal::UpdateVisuals : &AQPBuildableRailroadSignal::OnRep_VisualState);
}

void AQPBuildableRailroadSignal::GainedSignificance_Implementation()
{
	mIsSignificant = true;
	ApplyVisualState(mVisualState);
}

void AQPBuildableRailroadSignal::LostSignificance_Implementation()
{
	mIsSignificant = false;
	ApplyVisualState(0);
}

void AQPBuildableRailroadSignal::GainedSignificance_Native()
{
	if (!mIsSignificant)
	{
		Execute_GainedSignificance(this);
	}
}

void AQPBuildableRailroadSignal::LostSignificance_Native()
{
	if (mIsSignificant)
	{
		Execute_LostSignificance(this);
	}
}
