#include "Components/SceneComponent.h"
#include "Engine/World.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "FactoryTick/QPSignificanceManager.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerController.h"
#include "VarnholtLog.h"

// Finds out which objects are near any player of the session. Checked again only after a player has moved far enough.

void UQPSignificanceManager::AddObjectToSignificanceOctTree(UObject* object)
{
	if (object && !object->Implements<UQPSignificanceInterface>())
	{
		UE_LOG(LogGame, Warning, TEXT("%s cannot hear whether players are near: it lacks the significance interface"),
			*object->GetName());
	}
	else if (object && !mServerSideElements.Contains(object))
	{
		mServerSideElements.Add(object, false);
		// Makes the next update check all players, because one of them may already stand beside the object.
		mPlayerPlaces.Reset();
	}
}

void UQPSignificanceManager::RemoveObjectFromSignificanceOctTree(UObject* object)
{
	mServerSideElements.Remove(object);
}

FBox UQPSignificanceManager::GetNetBounds(UObject* object) const
{
	const USceneComponent* const component = Cast<USceneComponent>(object);
	return component ? component->Bounds.GetBox() : FBox(GetObjectLocation(object), GetObjectLocation(object));
}

void UQPSignificanceManager::UpdateNetSignificance()
{
	constexpr double FarEnough = 2500.;
	constexpr double Reach = 5000.;

	TArray<FPlayerPlace> places;
	bool hasMoved = false;
	for (FConstPlayerControllerIterator it = GetWorld()->GetPlayerControllerIterator(); it; ++it)
	{
		APawn* const pawn = (*it)->Player ? (*it)->GetPawn() : nullptr;
		if (!pawn)
		{
			continue;
		}
		const FVector location = pawn->GetActorLocation();
		const FPlayerPlace* const last =
			mPlayerPlaces.FindByPredicate([pawn](const FPlayerPlace& place) { return place.Pawn == pawn; });
		hasMoved |= !last || FVector::DistSquared(last->Location, location) > FMath::Square(FarEnough);
		places.Add({pawn, location});
	}
	if (!hasMoved)
	{
		return;
	}
	mPlayerPlaces = MoveTemp(places);

	// Collects the objects first, because the events below may add and remove objects.
	TArray<TWeakObjectPtr<UObject>> gained;
	TArray<TWeakObjectPtr<UObject>> lost;
	for (auto it = mServerSideElements.CreateIterator(); it; ++it)
	{
		UObject* const object = it->Key.Get();
		if (!object)
		{
			it.RemoveCurrent();
			continue;
		}
		const FBox bounds = GetNetBounds(object);
		const bool isNear = mPlayerPlaces.ContainsByPredicate([&bounds](const FPlayerPlace& place)
			{ return bounds.Intersect(FBox(place.Location - FVector(Reach), place.Location + FVector(Reach))); });
		if (isNear != it->Value)
		{
			it->Value = isNear;
			(isNear ? gained : lost).Add(object);
		}
	}
	for (const TWeakObjectPtr<UObject>& object : gained)
	{
		if (object.IsValid())
		{
			IQPSignificanceInterface::Execute_GainedNetSignificance(object.Get());
		}
	}
	for (const TWeakObjectPtr<UObject>& object : lost)
	{
		if (object.IsValid())
		{
			IQPSignificanceInterface::Execute_LostNetSignificance(object.Get());
		}
	}
}
