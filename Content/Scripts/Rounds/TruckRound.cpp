// Round of a simulated player (SampleRound.h) for trucks: builds a truck and two stations, refuels the truck, records a route by driving it
// once, and lets the truck carry ore from one station to the other.

#include "Character/QPCharacterPlayer.h"
#include "Inventory/QPInventoryComponent.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Vehicles/QPBuildableDockingStation.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "YardRound.h"

namespace
{
	// Locations relative to the yard

	const FVector Start(0, 800, 0);
	const FVector Mine(1500, 300, 0);
	const FVector Works(0, 3300, 0);

	class FTruckRound : public FYardRound
	{
	public:
		explicit FTruckRound(AQPPlayerController* player);

	protected:
		/** Constructor for derived classes, which add their own steps. */
		FTruckRound(AQPPlayerController* player, const FVector& yard) : FYardRound(player, yard) {}
		void PlanTruck();
		void PlanGettingIn();
		void PlanGettingOut();
		/** Returns the player's own truck. */
		virtual AQPWheeledVehicle* FindTruck() const;
		/** Adds a step that needs the player's truck. If the truck is gone, the remaining steps are canceled. */
		void AddTruckStep(FStep step);

	private:
		/** Returns true if the truck exists. Otherwise, cancels the remaining steps. */
		bool HasTruck();
		void PlanBuilding();
		void PlanLoading();
		void PlanDriving();
		/** Walks to the location `stand`, looks at `aim`, and holds the use key. Both locations are relative to the truck. */
		void UseTruck(const FVector& stand, const FVector& aim);
		AQPBuildableDockingStation* FindTruckStation(const FVector& place) const
		{
			return static_cast<AQPBuildableDockingStation*>(FindStation(place));
		}

		/** Number of truck stations that the truck has already visited while it records its route. */
		int32 NumDocksVisited = 0;
	};

	/** Returns a parking place beside the factory. Each player has a different one. */
	FVector FindParkingPlace(const AQPPlayerController* player)
	{
		constexpr int32 NumColumns = 4;
		const int32 place = player->PlayerState->GetPlayerId() % (2 * NumColumns);
		return FVector(1000 + place % NumColumns * 2000, -4300 - place / NumColumns * 1800, 0);
	}

	class FDriveRound : public FTruckRound
	{
	public:
		explicit FDriveRound(AQPPlayerController* player);

	private:
		/** Returns a truck that has no route. All calls return the same truck. */
		AQPWheeledVehicle* FindTruck() const override;

		mutable TWeakObjectPtr<AQPWheeledVehicle> Truck;
	};

	const TSampleRoundCommand<FTruckRound> PlayTruck(TEXT("PlayTruckRound"),
		TEXT("Lets your character build a truck and teach it a route between two stations. The truck then carries ore."));
	const TSampleRoundCommand<FDriveRound> PlayDrive(
		TEXT("PlayDriveRound"), TEXT("Lets your character take or build a truck, drive it for a while, and get out."));
}

AQPWheeledVehicle* FTruckRound::FindTruck() const
{
	return FindNearest<AQPWheeledVehicle>(
		[this](const AQPWheeledVehicle* truck) { return truck->GetOwningPlayerState() == Player->PlayerState; });
}

bool FTruckRound::HasTruck()
{
	// The player has no character for a moment while entering the vehicle.
	const bool canSee = GetBody() != nullptr;
	const bool isThere = canSee && FindTruck();
	if (canSee && !isThere)
	{
		GiveUp(TEXT("has lost the truck"));
	}
	return isThere;
}

void FTruckRound::AddTruckStep(FStep step)
{
	step.Try = [this, attempt = MoveTemp(step.Try)] { return HasTruck() && attempt(); };
	Steps.Add(MoveTemp(step));
}

void FTruckRound::UseTruck(const FVector& stand, const FVector& aim)
{
	const AQPWheeledVehicle* const truck = FindTruck();
	const bool isThere = PutGunAway() && WalkTo(truck->GetActorTransform().TransformPosition(stand));
	if (isThere)
	{
		LookAt(truck->GetActorTransform().TransformPosition(aim));
	}
	HoldUse(isThere && Sees(truck) && IsTimeToTry());
}

FTruckRound::FTruckRound(AQPPlayerController* player) : FYardRound(player, FVector(-4000, 7500, 0))
{
	PlanBuilding();
	PlanLoading();
	PlanDriving();
	Steps.Add({TEXT("sees ore arrive by road"),
		[this]
		{
			const AQPBuildableDockingStation* const works = FindTruckStation(Works);
			return Open(works) && Count(works->GetInventory()) > 0;
		},
		[this] { return FString::Printf(TEXT("sees it bring %s"), *List(FindTruckStation(Works)->GetInventory())); }});
}

FDriveRound::FDriveRound(AQPPlayerController* player) : FTruckRound(player, FindParkingPlace(player))
{
	Steps.Add({TEXT("finds a truck"), [this]
		{
			const bool canBuild =
				Count(GetPockets(), Plate()) >= 20 && Count(GetPockets(), FindItem(TEXT("Desc_PlateFrame"))) >= 5;
			if (!FindTruck() && (!canBuild || Count(GetPockets(), FindItem(TEXT("Desc_DryWood"))) == 0))
			{
				GiveUp(TEXT("has no truck, and nothing to build one of"));
			}
			return true;
		}});
	PlanTruck();
	PlanGettingIn();
	AddTruckStep({TEXT("drives about"), [this]
		{
			constexpr float LongEnough = 25.f;
			if (IsFirstTry() || DriveTo(FBox(Place, Place)))
			{
				Place = FVector(FMath::FRandRange(1000., 8000.), FMath::FRandRange(-7500., -4000.), 0);
			}
			return TaskTime > LongEnough;
		}});
	PlanGettingOut();
}

AQPWheeledVehicle* FDriveRound::FindTruck() const
{
	// Minimum Z of the truck's up vector. The doors of a truck that lies on its side cannot be used.
	constexpr double Upright = 0.7;
	if (!Truck.IsValid())
	{
		Truck = FindNearest<AQPWheeledVehicle>(
			[this](const AQPWheeledVehicle* truck)
			{
				return truck->GetOwningPlayerState() == Player->PlayerState && !truck->IsAutopilotEnabled() &&
					   truck->GetActorUpVector().Z > Upright;
			});
	}
	return Truck.Get();
}

void FTruckRound::PlanBuilding()
{
	PlanFindingSupplies();
	static const TCHAR* const Station = TEXT("/Game/Recipes/Recipe_BuildTruckStation.Recipe_BuildTruckStation_C");
	PlanStation(Station, TEXT("a truck station"), Mine);
	PlanStation(Station, TEXT("another one"), Works);
	PlanTruck();
}

void FTruckRound::PlanTruck()
{
	Steps.Add({TEXT("builds a truck"), [this]
		{
			if (FindTruck())
			{
				return true;
			}
			Build(TEXT("/Game/Recipes/Recipe_BuildTruck.Recipe_BuildTruck_C"), {{Yard, Yard + Start}});
			return FindTruck() != nullptr;
		}});
	AddTruckStep({TEXT("fills its tank"),
		[this]
		{
			const TSubclassOf<UQPItemDescriptor> wood = FindItem(TEXT("Desc_DryWood"));
			UQPInventoryComponent* const tank = FindTruck()->GetFuelInventory();
			if (Count(GetPockets(), wood) == 0)
			{
				return true;
			}
			if (!GetWindow())
			{
				UseTruck(FVector(-400, 0, 100), FVector(-250, 0, 110));
			}
			else if (GetRequests()->GetOpened() == FindTruck() && IsTimeToTry())
			{
				Click(TEXT("Refuel with Dry Wood"));
			}
			return Count(tank, wood) > 0;
		},
		[this]
		{ return FString::Printf(TEXT("opens its trunk, and puts %s into the tank"), *List(FindTruck()->GetFuelInventory())); }});
}

void FTruckRound::PlanLoading()
{
	Steps.Add({TEXT("puts ore into the first station"), [this]
		{
			const TSubclassOf<UQPItemDescriptor> ore = FindItem(TEXT("Desc_IronOre"));
			const AQPBuildableDockingStation* const mine = FindTruckStation(Mine);
			if (Open(mine) && IsTimeToTry())
			{
				Click(TEXT("Put Iron Ore"));
			}
			return Count(mine->GetInventory(), ore) > 0;
		}});
	Steps.Add({TEXT("lets the second one unload trucks"), [this]
		{
			AQPBuildableDockingStation* const works = FindTruckStation(Works);
			if (Open(works) && IsTimeToTry())
			{
				Click(TEXT("Unload trucks"));
			}
			return !works->GetIsInLoadMode() && CloseWindow();
		}});
}

void FTruckRound::PlanDriving()
{
	const auto getStatus = [this] { return FindTruck()->GetRecordingStatus(); };
	PlanGettingIn();
	AddTruckStep({TEXT("opens the recorder, and lets the truck learn"), [this, getStatus]
		{
			if (getStatus() == ERecordingStatus::RS_RecordingStarted)
			{
				return CloseWindow();
			}
			if (!GetWindow())
			{
				Tap(EKeys::R);
			}
			else if (IsTimeToTry())
			{
				Click(TEXT("Record"));
			}
			return false;
		}});
	AddTruckStep({TEXT("drives round the yard"),
		[this, getStatus]
		{
			if (IsFirstTry())
			{
				Place = FindTruck()->GetActorLocation();
				NumDocksVisited = 0;
			}
			const TArray<FVector> docks = {Mine, Works};
			const bool hasVisitedAll = NumDocksVisited == docks.Num();
			const bool isThere = hasVisitedAll ? DriveTo(FBox(Place, Place)) : DriveTo(*FindTruckStation(docks[NumDocksVisited]));
			// Waits for a moment at each truck station, because the recorded route has to contain these stops.
			constexpr float SecondsAtDock = 2;
			LookTime = isThere ? LookTime + DeltaSeconds : 0.f;
			if (!hasVisitedAll && LookTime > SecondsAtDock)
			{
				LookTime = 0.f;
				++NumDocksVisited;
			}
			return getStatus() == ERecordingStatus::RS_RecordingCompleted;
		},
		[this]
		{
			const AQPDrivingTargetList* const route = FindTruck()->FindTargetList();
			return FString::Printf(TEXT("drives round the yard, and the truck knows %d points of it"), route->CountTargets());
		}});
	AddTruckStep({TEXT("switches the autopilot on"), [this]
		{
			Hold(EKeys::SpaceBar, true);
			if (!GetWindow())
			{
				Tap(EKeys::R);
			}
			else if (!FindTruck()->IsAutopilotEnabled() && IsTimeToTry())
			{
				Click(TEXT("Autopilot on"));
			}
			return FindTruck()->IsAutopilotEnabled() && CloseWindow();
		}});
	PlanGettingOut();
	AddTruckStep({TEXT("sees it drive round the yard by itself"), [this]
		{
			constexpr double Away = 2500;
			if (IsFirstTry())
			{
				Place = FindTruck()->GetActorLocation();
			}
			return FindTruck()->IsSelfDriving() && FVector::Dist(FindTruck()->GetActorLocation(), Place) > Away;
		}});
}

void FTruckRound::PlanGettingIn()
{
	AddTruckStep({TEXT("gets in"), [this]
		{
			const bool isIn = Player->GetPawn() == FindTruck();
			if (!isIn && Player->GetPawn() != GetBody())
			{
				// The player has entered another player's truck by mistake, and gets out again.
				HoldUse(false);
				Tap(EKeys::E);
			}
			else if (!isIn)
			{
				// Tries the other side after a while, because something may block the door.
				constexpr float UntilItGoesRound = 15.f;
				const double side = FMath::Fmod(TaskTime, 2 * UntilItGoesRound) < UntilItGoesRound ? -1 : 1;
				UseTruck(FVector(0, 300 * side, 100), FVector(0, 110 * side, 100));
			}
			return isIn;
		}});
}

void FTruckRound::PlanGettingOut()
{
	AddTruckStep({TEXT("stops, and gets out"), [this]
		{
			constexpr int32 Slow = 3;
			const bool isIn = Player->GetPawn() == FindTruck();
			Hold(EKeys::SpaceBar, isIn);
			if (isIn && FMath::Abs(FindTruck()->GetSpeedInKMH()) < Slow)
			{
				Tap(EKeys::E);
			}
			return !isIn;
		}});
}
