#include "Engine/World.h"
#include "Items/QPItemDescriptor.h"
#include "Net/Replication.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPSavedWheeledVehiclePath.h"
#include "Vehicles/QPSplinePathMovementComponent.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPVehicleSubsystem.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleInfo.h"

// Routes of trucks, and named routes

void AQPSavedWheeledVehiclePath::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	if (mTargetList && mOriginalVehicleType && mOriginalVehicleType->IsChildOf<AQPWheeledVehicle>())
	{
		mTargetList->SetVehicleType(Exchange(mOriginalVehicleType, nullptr).Get());
	}
}

void AQPSavedWheeledVehiclePath::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPSavedWheeledVehiclePath, mPathName);
	DOREPLIFETIME(AQPSavedWheeledVehiclePath, mTargetList);
	DOREPLIFETIME(AQPSavedWheeledVehiclePath, mUserCount);
	DOREPLIFETIME(AQPSavedWheeledVehiclePath, mIsInUse);
}

void AQPVehicleSubsystem::UpdateTargetList(AQPDrivingTargetList* list)
{
	if (list->IsRecording() || !list->IsComplete())
	{
		return;
	}
	TArray<AQPWheeledVehicleInfo*> users;
	FindVehiclesUsingPath(list, users);
	list->SetIsTemporary(users.IsEmpty() && !FindSavedPath(list));
	list->CleanUpDockingTargets();
	list->CreatePath();
	for (AQPWheeledVehicleInfo* const info : users)
	{
		info->GetSimulationMovement()->OnPathChanged();
		info->TryStartSplinePathMovement();
		if (info->GetVehicle()->IsAutopilotEnabled())
		{
			list->AddToTouchedStations(info->GetVehicle());
		}
	}
	FindCrossings(list);
}

void AQPVehicleSubsystem::RemoveTargetPoint(AQPTargetPoint* point, bool removeFromList)
{
	mTargetPlaces.Remove(point);
	AQPDrivingTargetList* const list = point->GetOwningList();
	for (AQPWheeledVehicleInfo* const info : TArray<AQPWheeledVehicleInfo*>(mWheeledVehicles))
	{
		if (IsValid(info) && info->GetTarget() == point)
		{
			info->SetTarget(nullptr);
			if (removeFromList && IsValid(info->GetVehicle()))
			{
				info->GetVehicle()->PickNextTarget();
			}
		}
	}
	if (removeFromList && IsValid(list))
	{
		list->RemoveItem(point);
		UpdateTargetList(list);
	}
}

void AQPVehicleSubsystem::FindVehiclesUsingPath(
	const AQPDrivingTargetList* list, TArray<AQPWheeledVehicleInfo*>& out_vehicles) const
{
	for (AQPWheeledVehicleInfo* const info : mWheeledVehicles)
	{
		if (IsValid(info) && info->GetTargetList() == list)
		{
			out_vehicles.Add(info);
		}
	}
}

int32 AQPVehicleSubsystem::CalculateWheeledVehicleUserCount(const AQPDrivingTargetList* list) const
{
	TArray<AQPWheeledVehicleInfo*> users;
	FindVehiclesUsingPath(list, users);
	return users.Num();
}

bool AQPVehicleSubsystem::IsWheeledVehiclePathInUse(const AQPDrivingTargetList* list, const AQPWheeledVehicleInfo* info) const
{
	return info ? info->GetTargetList() == list : CalculateWheeledVehicleUserCount(list) > 0;
}

float AQPVehicleSubsystem::CalculateStraightDistanceFromPrevious(const AQPTargetPoint* point) const
{
	const AQPDrivingTargetList* const list = IsValid(point) ? point->GetOwningList() : nullptr;
	const AQPTargetPoint* const previous = IsValid(list) ? list->FindPreviousTarget(point) : nullptr;
	return previous ? float(FVector::Dist(previous->GetActorLocation(), point->GetActorLocation())) : 0.f;
}

void AQPVehicleSubsystem::DestroyUnusedTargetList(AQPDrivingTargetList* list)
{
	if (IsValid(list) && !FindSavedPath(list) && !IsWheeledVehiclePathInUse(list))
	{
		list->Destroy();
	}
	UpdateSavedPaths();
}

// Named routes

AQPSavedWheeledVehiclePath* AQPVehicleSubsystem::FindSavedPath(const AQPDrivingTargetList* list) const
{
	const TObjectPtr<AQPSavedWheeledVehiclePath>* const found = mSavedPaths.FindByPredicate(
		[list](const AQPSavedWheeledVehiclePath* path) { return IsValid(path) && path->mTargetList == list; });
	return found ? found->Get() : nullptr;
}

void AQPVehicleSubsystem::UpdateSavedPaths()
{
	for (AQPSavedWheeledVehiclePath* const path : mSavedPaths)
	{
		if (IsValid(path))
		{
			path->mUserCount = CalculateWheeledVehicleUserCount(path->mTargetList);
			path->mIsInUse = path->mUserCount > 0;
		}
	}
}

void AQPVehicleSubsystem::SaveWheeledVehiclePath(const FString& pathName, AQPWheeledVehicleInfo* info)
{
	AQPDrivingTargetList* const list = info ? info->GetTargetList() : nullptr;
	if (!list || !list->IsComplete() || list->IsRecording())
	{
		return;
	}
	AQPSavedWheeledVehiclePath* path = FindSavedPath(list);
	if (!path)
	{
		path = GetWorld()->SpawnActor<AQPSavedWheeledVehiclePath>();
		path->mTargetList = list;
	}
	path->mPathName = pathName;
	mSavedPaths.Remove(path);
	mSavedPaths.Insert(path, 0);
	UpdateSavedPaths();
}

void AQPVehicleSubsystem::UnsaveWheeledVehiclePath(AQPSavedWheeledVehiclePath* savedPath)
{
	if (IsValid(savedPath) && mSavedPaths.Remove(savedPath) > 0)
	{
		DestroyUnusedTargetList(savedPath->mTargetList);
		savedPath->Destroy();
	}
}

bool AQPVehicleSubsystem::IsPathNameTaken(const FString& pathName) const
{
	return mSavedPaths.ContainsByPredicate([&pathName](const AQPSavedWheeledVehiclePath* path)
		{ return IsValid(path) && path->mPathName.Equals(pathName, ESearchCase::IgnoreCase); });
}

/** Returns the distance from the place to the nearest point of the route, in cm. */
static float GetDistanceToRoute(const AQPDrivingTargetList& list, const FVector& place)
{
	double nearest = TNumericLimits<double>::Max();
	for (const AQPTargetPoint* point = list.GetFirstTarget(); IsValid(point); point = point->GetNext())
	{
		nearest = FMath::Min(nearest, FVector::Dist(point->GetActorLocation(), place));
	}
	return float(nearest);
}

void AQPVehicleSubsystem::FindSavedWheeledVehiclePaths(const FString& textFilter, TSubclassOf<AQPWheeledVehicle> vehicleClass,
	AQPWheeledVehicleInfo* info, TArray<AQPSavedWheeledVehiclePath*>& out_paths) const
{
	check(info);
	TArray<FString> words;
	textFilter.ToLower().ParseIntoArrayWS(words);
	for (AQPSavedWheeledVehiclePath* const path : mSavedPaths)
	{
		const AQPDrivingTargetList* const list = IsValid(path) ? path->mTargetList.Get() : nullptr;
		const UClass* const type = list && list->GetFirstTarget() ? list->GetVehicleType().Get() : nullptr;
		if (!type || (vehicleClass && !type->IsChildOf(vehicleClass)))
		{
			continue;
		}
		const FString name = path->mPathName.ToLower();
		if (words.ContainsByPredicate([&name](const FString& word) { return !name.Contains(word); }))
		{
			continue;
		}
		path->mDistanceFromVehicle = GetDistanceToRoute(*list, info->GetVehicleLocation());
		path->mIsInUseByThisVehicle = IsWheeledVehiclePathInUse(list, info);
		path->mFuelType = info->GetCurrentFuelClass();
		path->mFuelConsumptionPerTrip = list->CalculatePathFuelConsumption(path->mFuelType);
		out_paths.Add(path);
	}
}
