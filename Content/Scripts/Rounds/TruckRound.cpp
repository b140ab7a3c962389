// What a player does with a truck: builds it, fills its tank, teaches it a way by driving there once, and lets it drive on.

#include "Character/QPCharacterPlayer.h"
#include "Inventory/QPInventoryComponent.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "SampleRound.h"
#include "Storage/QPBuildableStorage.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPWheeledVehicle.h"

namespace
{
	/** Beside the supplies for it, on open ground. */
	const FVector Yard(-4000, 7500, 0);

	class FTruckRound : public FSampleRound
	{
	public:
		explicit FTruckRound(AQPPlayerController* player);

	private:
		void PlanBuilding();
		void PlanDriving();
		/** The player's own. */
		AQPWheeledVehicle* FindTruck() const;
		/** Goes to one place and uses what is at the other, both as the truck sees them. */
		void UseTruck(const FVector& stand, const FVector& aim);
		/** Steers there, and slowly round sharp bends. */
		void DriveTo(const FVector& place);

		/** Still ahead on the way round the yard. */
		TArray<FVector> Corners;
	};

	const TSampleRoundCommand<FTruckRound> PlayTruck(TEXT("PlayTruckRound"),
		TEXT("The same for trucks: one is built, fuelled, taught a way round the yard, and left to itself."));
}

AQPWheeledVehicle* FTruckRound::FindTruck() const
{
	return static_cast<AQPWheeledVehicle*>(FindNearest(AQPWheeledVehicle::StaticClass(), [this](const AActor* thing)
		{ return static_cast<const AQPWheeledVehicle*>(thing)->GetOwningPlayerState() == Player->PlayerState; }));
}

void FTruckRound::UseTruck(const FVector& stand, const FVector& aim)
{
	const AQPWheeledVehicle* const truck = FindTruck();
	const bool isThere = WalkTo(truck->GetActorTransform().TransformPosition(stand));
	if (isThere)
	{
		LookAt(truck->GetActorTransform().TransformPosition(aim));
	}
	HoldUse(isThere && Sees(truck) && IsTimeToTry());
}

void FTruckRound::DriveTo(const FVector& place)
{
	constexpr double Straight = 5;
	constexpr double Sharp = 20;
	constexpr int32 SlowInKMH = 15;
	const AQPWheeledVehicle* const truck = FindTruck();
	const double bend =
		FRotator::NormalizeAxis((place - truck->GetActorLocation()).Rotation().Yaw - truck->GetActorRotation().Yaw);
	Hold(EKeys::A, bend < -Straight);
	Hold(EKeys::D, bend > Straight);
	Hold(EKeys::W, FMath::Abs(bend) < Sharp || truck->GetSpeedInKMH() < SlowInKMH);
}

FTruckRound::FTruckRound(AQPPlayerController* player) : FSampleRound(player)
{
	PlanBuilding();
	PlanDriving();
}

void FTruckRound::PlanBuilding()
{
	Steps.Add({TEXT("find the supplies"),
		[this]
		{
			const AActor* const supplies = FindNearest(AQPBuildableStorage::StaticClass(),
				[](const AActor* thing) { return FVector::Dist(thing->GetActorLocation(), Yard) < 2000; });
			return supplies ? Open(supplies) : WalkTo(Yard) && false;
		},
		[this] { return FString::Printf(TEXT("finds supplies beside the yard: %s"), *List(GetOpened())); }});
	PlanTakingSupplies();
	Steps.Add({TEXT("build a truck"),
		[this]
		{
			Build(TEXT("/Game/Recipes/Recipe_BuildTruck.Recipe_BuildTruck_C"), {{Yard, Yard + FVector(0, 800, 0)}});
			return FindTruck() != nullptr;
		},
		[] { return FString(TEXT("builds a truck")); }});
	Steps.Add({TEXT("put the build gun away"),
		[this]
		{
			const bool isAway = !GetBody()->IsBuildGunEquipped();
			if (!isAway && IsTimeToTry())
			{
				GetBody()->UnequipBuildGun();
			}
			return isAway;
		},
		[] { return FString(TEXT("puts the build gun away")); }});
	Steps.Add({TEXT("fill its tank"),
		[this]
		{
			const TSubclassOf<UQPItemDescriptor> wood = FindItem(TEXT("Desc_DryWood"));
			UQPInventoryComponent* const tank = FindTruck()->GetFuelInventory();
			if (!GetWindow())
			{
				UseTruck(FVector(-400, 0, 100), FVector(-250, 0, 110));
			}
			else if (GetRequests()->GetOpened() == FindTruck() && IsTimeToTry())
			{
				GetRequests()->Server_TakeAll(GetPockets(), tank, wood);
			}
			return Count(tank, wood) > 0;
		},
		[this]
		{ return FString::Printf(TEXT("opens its trunk, and puts %s into the tank"), *List(FindTruck()->GetFuelInventory())); }});
}

void FTruckRound::PlanDriving()
{
	const auto getStatus = [this] { return FindTruck()->GetRecordingStatus(); };
	Steps.Add({TEXT("get in"),
		[this]
		{
			const bool isIn = Player->GetPawn() == FindTruck();
			if (!isIn)
			{
				UseTruck(FVector(0, -300, 100), FVector(0, -110, 100));
			}
			return isIn;
		},
		[] { return FString(TEXT("gets in")); }});
	Steps.Add({TEXT("let it learn"),
		[this, getStatus]
		{
			if (getStatus() == ERecordingStatus::RS_RecordingStarted)
			{
				return CloseWindow();
			}
			if (!GetWindow())
			{
				Tap(EKeys::R);
			}
			else if (IsFirstTry())
			{
				FindTruck()->Server_ToggleRecording();
			}
			return false;
		},
		[] { return FString(TEXT("opens the recorder, and lets the truck learn")); }});
	Steps.Add({TEXT("drive round the yard"),
		[this, getStatus]
		{
			constexpr double Side = 3000;
			constexpr double Near = 800;
			const FTransform truck = FindTruck()->GetActorTransform();
			if (IsFirstTry())
			{
				const FVector ahead = truck.GetRotation().GetForwardVector() * Side;
				const FVector right = truck.GetRotation().GetRightVector() * Side;
				Place = truck.GetLocation();
				Corners = {Place + ahead, Place + ahead + right, Place - ahead + right, Place - ahead};
			}
			DriveTo(Corners.IsEmpty() ? Place : Corners[0]);
			if (!Corners.IsEmpty() && FVector::Dist2D(truck.GetLocation(), Corners[0]) < Near)
			{
				Corners.RemoveAt(0);
			}
			return getStatus() == ERecordingStatus::RS_RecordingCompleted;
		},
		[this]
		{
			const AQPDrivingTargetList* const route = FindTruck()->FindTargetList();
			return FString::Printf(TEXT("drives round the yard, and the truck knows %d points of it"), route->CountTargets());
		}});
	Steps.Add({TEXT("switch the autopilot on"),
		[this]
		{
			Hold(EKeys::SpaceBar, true);
			if (IsFirstTry())
			{
				FindTruck()->Server_ToggleAutoPilot();
			}
			return FindTruck()->IsAutopilotEnabled();
		},
		[] { return FString(TEXT("switches the autopilot on")); }});
	Steps.Add({TEXT("stop and get out"),
		[this]
		{
			constexpr int32 Slow = 3;
			const bool isIn = Player->GetPawn() == FindTruck();
			Hold(EKeys::SpaceBar, isIn);
			if (isIn && FMath::Abs(FindTruck()->GetSpeedInKMH()) < Slow)
			{
				Tap(EKeys::E);
			}
			return !isIn;
		},
		[] { return FString(TEXT("stops, and gets out")); }});
	Steps.Add({TEXT("see it drive by itself"),
		[this]
		{
			constexpr double Away = 2500;
			if (IsFirstTry())
			{
				Place = FindTruck()->GetActorLocation();
			}
			return FindTruck()->IsSelfDriving() && FVector::Dist(FindTruck()->GetActorLocation(), Place) > Away;
		},
		[] { return FString(TEXT("sees it drive round the yard by itself")); }});
}
