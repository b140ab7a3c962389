#include "Holograms/Logistics/QPPowerPolePlacement.h"

#include "Buildables/QPDismantleInterface.h"
#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/StaticMeshComponent.h"
#include "Engine/HitResult.h"
#include "Holograms/Logistics/QPWireHologram.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Holograms/QPHologramHelpers.h"
#include "Inventory/QPInventoryComponent.h"
#include "Math/RotationMatrix.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Recipes/QPRecipe.h"
#include "VarnholtLog.h"

static const TCHAR* const WireInName = TEXT("WireIn");
static const TCHAR* const WireOutName = TEXT("WireOut");

static bool IsPowerTowerConnection(const UQPCircuitConnectionComponent* connection)
{
	const UQPPowerConnectionComponent* const power = Cast<UQPPowerConnectionComponent>(connection);
	return power && power->GetPowerConnectionType() == EPowerConnectionType::PCT_PowerTower;
}

void FQPPowerPolePlacement::Initialize(AQPBuildableHologram& pole)
{
	pole.AddValidHitClass(AQPBuildableWire::StaticClass());
	mSnapConnection = mPowerTowerSnapConnection = nullptr;
	pole.ForEachComponent<UQPCircuitConnectionComponent>(false,
		[this](UQPCircuitConnectionComponent* connection)
		{
			TObjectPtr<UQPCircuitConnectionComponent>& place =
				IsPowerTowerConnection(connection) ? mPowerTowerSnapConnection : mSnapConnection;
			if (!place)
			{
				place = connection;
			}
		});
	if (!mSnapConnection)
	{
		mSnapConnection = mPowerTowerSnapConnection;
	}
	if (!mSnapConnection)
	{
		return;
	}
	for (USceneComponent* const child : mSnapConnection->GetAttachChildren())
	{
		if (UStaticMeshComponent* const mesh = Cast<UStaticMeshComponent>(child); mesh && !mPowerConnectionMesh)
		{
			mPowerConnectionMesh = mesh;
		}
	}
}

void FQPPowerPolePlacement::SpawnWires(
	AQPBuildableHologram& pole, TSubclassOf<UQPRecipe> recipe, AActor* hologramOwner, const FVector& spawnLocation)
{
	if (pole.GetParentHologram() || !recipe)
	{
		return;
	}
	const auto spawn = [&](const TCHAR* name)
	{
		AQPWireHologram* const wire = CastChecked<AQPWireHologram>(
			AQPHologram::SpawnChildHologramFromRecipe(&pole, name, recipe, hologramOwner, spawnLocation));
		wire->SetDisabled(true);
		return wire;
	};
	mWireHologramIn = spawn(WireInName);
	mWireHologramOut = spawn(WireOutName);
}

TArray<AQPWireHologram*, TInlineAllocator<2>> FQPPowerPolePlacement::GetWires() const
{
	if (!IsValid(mWireHologramIn.Get()) || !IsValid(mWireHologramOut.Get()))
	{
		return {};
	}
	return {mWireHologramIn.Get(), mWireHologramOut.Get()};
}

UQPCircuitConnectionComponent* FQPPowerPolePlacement::GetPoleConnectionFor(const UQPCircuitConnectionComponent* wireEnd) const
{
	return IsPowerTowerConnection(wireEnd) ? mPowerTowerSnapConnection : mSnapConnection;
}

// Splitting a wire with the pole

bool FQPPowerPolePlacement::AlignWithWire(const AQPBuildableWire* wire, FVector& inout_location, FRotator& out_rotation) const
{
	if (!IsValid(wire))
	{
		return false;
	}
	const bool isTowerWire = IsPowerTowerConnection(wire->GetConnection(0)) || IsPowerTowerConnection(wire->GetConnection(1));
	const UQPCircuitConnectionComponent* const connection = isTowerWire ? mPowerTowerSnapConnection : mSnapConnection;
	if (!IsValid(connection))
	{
		return false;
	}
	const FVector start = wire->GetConnectionLocation(0);
	const FVector way = wire->GetConnectionLocation(1) - start;
	const FVector direction = way.GetSafeNormal();
	inout_location = start + direction * ((inout_location - start) | direction) - connection->GetRelativeLocation();
	out_rotation = (-way).GetSafeNormal2D().ToOrientationRotator();
	return true;
}

bool FQPPowerPolePlacement::TrySnapToWire(AQPBuildableHologram& pole, const FHitResult& hitResult, TFunctionRef<void()> onNewWire)
{
	if (mWireSplitStep == 1 && !IsWireFree())
	{
		// The selected wire can no longer be split, for example because another player has dismantled it.
		Reset(pole);
		mWireSplitStep = 0;
	}
	if (IsWireTaken() || pole.GetParentHologram())
	{
		return false;
	}
	AQPBuildableWire* const wire = Cast<AQPBuildableWire>(hitResult.GetActor());
	FVector location = hitResult.Location;
	FRotator rotation;
	if (!AlignWithWire(wire, location, rotation))
	{
		Reset(pole);
		return false;
	}
	const bool isNewWire = wire != mSnapWire;
	if (isNewWire)
	{
		AQPCharacterPlayer* const builder = Cast<AQPCharacterPlayer>(pole.GetConstructionInstigator());
		if (IsValid(mSnapWire.Get()))
		{
			IQPDismantleInterface::Execute_StopIsLookedAtForDismantle(mSnapWire, builder);
		}
		mSnapWire = wire;
		IQPDismantleInterface::Execute_StartIsLookedAtForDismantle(mSnapWire, builder);
	}
	pole.SetActorLocationAndRotation(location, rotation);
	pole.UpdateRotationValuesFromTransform();
	FastenWires();
	for (AQPWireHologram* const newWire : GetWires())
	{
		newWire->SetActorLocation(newWire->GetConnection(1)->GetComponentLocation());
		newWire->SetDisabled(false);
	}
	if (isNewWire)
	{
		onNewWire();
	}
	return true;
}

void FQPPowerPolePlacement::FastenWires() const
{
	const TArray<AQPWireHologram*, TInlineAllocator<2>> wires = GetWires();
	for (int32 end = 0; end < wires.Num(); ++end)
	{
		wires[end]->BecomeHalfOf(mSnapWire, end, GetPoleConnectionFor(mSnapWire->GetConnection(end)));
	}
}

// Replacing another pole

bool FQPPowerPolePlacement::CanTakePlaceOf(const AQPBuildableHologram& pole, const AActor* other) const
{
	const AQPBuildablePowerPole* const own = Cast<AQPBuildablePowerPole>(pole.GetBuildClass().GetDefaultObject());
	const AQPBuildablePowerPole* const old = Cast<AQPBuildablePowerPole>(other);
	return IsValid(old) && own && old->GetClass() != own->GetClass() && old->GetPowerPoleType() == own->GetPowerPoleType();
}

bool FQPPowerPolePlacement::TryUpgrade(AQPBuildableHologram& pole, const FHitResult& hitResult)
{
	AActor* const other = hitResult.GetActor();
	mUpgradeTarget = CanTakePlaceOf(pole, other) ? CastChecked<AQPBuildablePowerPole>(other) : nullptr;
	if (mUpgradeTarget)
	{
		pole.SetActorTransform(mUpgradeTarget->GetActorTransform());
	}
	return mUpgradeTarget != nullptr;
}

// Build steps

bool FQPPowerPolePlacement::TakeBuildStep(AQPBuildableHologram& pole, bool isInputFromARelease)
{
	pole.SetIsChanged(true);
	if (mUpgradeTarget)
	{
		return !isInputFromARelease;
	}
	if (IsWireTaken() || !mSnapWire || !mWireHologramIn)
	{
		mWireSplitStep = IsWireTaken() ? 2 : 0;
		return true;
	}
	for (AQPWireHologram* const wire : GetWires())
	{
		wire->DoMultiStepPlacement(isInputFromARelease);
	}
	FastenWires();
	// Disables the collision of the wire, so that the player's aim passes through it.
	mSnapWire->SetActorEnableCollision(false);
	IQPDismantleInterface::Execute_StopIsLookedAtForDismantle(
		mSnapWire, Cast<AQPCharacterPlayer>(pole.GetConstructionInstigator()));
	mWireSplitStep = 1;
	return false;
}

void FQPPowerPolePlacement::MoveWires() const
{
	for (AQPWireHologram* const wire : GetWires())
	{
		if (IsWireTaken() && IsValid(mSnapWire.Get()) && wire->GetConnection(1))
		{
			wire->SetActorLocation(wire->GetConnection(1)->GetComponentLocation());
		}
	}
}

void FQPPowerPolePlacement::FaceViewer(const FHitResult& hitResult) const
{
	if (mPowerConnectionMesh)
	{
		const FVector toViewer = hitResult.TraceStart - hitResult.TraceEnd;
		mPowerConnectionMesh->SetWorldRotation(FRotationMatrix::MakeFromZX(FVector::UpVector, toViewer).ToQuat());
	}
}

void FQPPowerPolePlacement::Reset(const AQPBuildableHologram& pole)
{
	if (IsValid(mSnapWire.Get()))
	{
		// A wire that was just dismantled exists for some time, but must not stop the player's aim.
		if (IsWireTaken() && IQPDismantleInterface::IsStillThere(mSnapWire))
		{
			mSnapWire->SetActorEnableCollision(true);
		}
		IQPDismantleInterface::Execute_StopIsLookedAtForDismantle(
			mSnapWire, Cast<AQPCharacterPlayer>(pole.GetConstructionInstigator()));
	}
	mSnapWire = nullptr;
	for (AQPWireHologram* const wire : GetWires())
	{
		wire->SetConnection(0, nullptr);
		wire->SetConnection(1, nullptr);
		wire->SetDisabled(true);
	}
}

void FQPPowerPolePlacement::LoseAim(const AQPBuildableHologram& pole)
{
	if (!IsWireTaken())
	{
		Reset(pole);
	}
}

float FQPPowerPolePlacement::GetRange(const AQPBuildableHologram& pole) const
{
	const AQPBuildGun* const gun = Cast<AQPBuildGun>(pole.GetOwner());
	const bool isTowerWire = IsValid(mSnapWire.Get()) && (IsPowerTowerConnection(mSnapWire->GetConnection(0)) ||
															 IsPowerTowerConnection(mSnapWire->GetConnection(1)));
	return gun && isTowerWire && mWireSplitStep == 1 && mSnapWire->GetMaxPowerTowerLength() > gun->GetDefaultBuildGunRange()
			   ? mSnapWire->GetMaxPowerTowerLength()
			   : -1.f;
}

// Construction on the server

void FQPPowerPolePlacement::FinishMessage(const AQPBuildableHologram& pole)
{
	mWireSplitStep = 2;
	mUpgradeTarget = CanTakePlaceOf(pole, mUpgradeTarget) ? mUpgradeTarget : nullptr;
	// Looks up the wire previews again, because reading the message may have replaced them.
	mWireHologramIn = Cast<AQPWireHologram>(pole.FindChildHologramByName(WireInName));
	mWireHologramOut = Cast<AQPWireHologram>(pole.FindChildHologramByName(WireOutName));
	if (IsSplitting())
	{
		FastenWires();
	}
}

bool FQPPowerPolePlacement::IsWireFree() const
{
	if (!IsSplitting())
	{
		// If the wire previews are enabled, the wire that the pole should split no longer exists.
		return !mWireHologramIn || mWireHologramIn->IsDisabled();
	}
	return mSnapWire->GetConnection(0) && mSnapWire->GetConnection(1) && IQPDismantleInterface::Execute_CanDismantle(mSnapWire);
}

bool FQPPowerPolePlacement::HasNewWires(const AQPBuildableHologram& pole) const
{
	// Altered clients may send more parts, or fewer.
	constexpr int32 PoleAndWires = 3;
	const TArray<AQPWireHologram*, TInlineAllocator<2>> wires = GetWires();
	return wires.Num() == 2 && !wires[0]->IsDisabled() && !wires[1]->IsDisabled() &&
		   FHologramHelpers::CountPreviews(pole) == PoleAndWires;
}

void FQPPowerPolePlacement::CheckWire(AQPBuildableHologram& pole) const
{
	if (!IsWireFree() || (IsSplitting() && !HasNewWires(pole)))
	{
		pole.AddConstructDisqualifier(UQPCDInvalidPlacement::StaticClass());
	}
}

void FQPPowerPolePlacement::PartWire(
	const AQPBuildableHologram& preview, const AActor* pole, const TArray<AActor*>& newWires) const
{
	if (!IsSplitting())
	{
		return;
	}
	const TArray<AQPWireHologram*, TInlineAllocator<2>> wires = GetWires();
	check(newWires.Num() == 2 && wires.Num() == 2);
	if (AQPBuildGun* const gun = Cast<AQPBuildGun>(preview.GetOwner()))
	{
		TArray<FInventoryStack> refund;
		IQPDismantleInterface::Execute_GetDismantleRefund(mSnapWire, refund, gun->IsBuildingFree());
		gun->GiveBack(refund);
	}
	// Disconnects the old wire first, so that its connections are free for the new wires.
	mSnapWire->Disconnect();
	IQPDismantleInterface::Execute_Dismantle(mSnapWire);
	for (int32 end = 0; end < 2; ++end)
	{
		AQPBuildableWire* const wire = CastChecked<AQPBuildableWire>(newWires[end]);
		UQPPowerConnectionComponent* const wireEnd = Cast<UQPPowerConnectionComponent>(wires[end]->GetConnection(0));
		const auto takes = [wireEnd](const UQPPowerConnectionComponent* connection)
		{
			const EPowerConnectionType type = connection->GetPowerConnectionType();
			const EPowerConnectionType wanted = wireEnd->GetPowerConnectionType();
			return connection->GetNumFreeConnections() > 0 &&
				   (type == wanted || type == EPowerConnectionType::PCT_Any || wanted == EPowerConnectionType::PCT_Any);
		};
		const TArray<UQPPowerConnectionComponent*> connections = CastChecked<AQPBuildablePowerPole>(pole)->GetPowerConnections();
		UQPPowerConnectionComponent* const* const free = wireEnd ? connections.FindByPredicate(takes) : nullptr;
		if (!free || !wire->Connect(wireEnd, *free))
		{
			UE_LOG(LogHologram, Warning, TEXT("%s has no free connection for a wire that it parts."), *pole->GetName());
			wire->Destroy();
		}
	}
}
