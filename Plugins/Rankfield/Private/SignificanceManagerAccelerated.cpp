#include "SignificanceManagerAccelerated.h"

#include "Engine/World.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerController.h"
#include "StaticObjects.h"

DEFINE_LOG_CATEGORY_STATIC(LogSignificance, Log, All);

USignificanceManagerAccelerated::USignificanceManagerAccelerated() : StaticObjects(MakeUnique<FStaticObjects>(*this)) {}

USignificanceManagerAccelerated::~USignificanceManagerAccelerated() = default;

void USignificanceManagerAccelerated::Update(TArrayView<const FTransform> viewpoints)
{
	TArray<FTransform> players;
	if (const UWorld* const world = viewpoints.IsEmpty() ? GetWorld() : nullptr)
	{
		for (auto player = world->GetPlayerControllerIterator(); player; ++player)
		{
			if (const APawn* const pawn = (*player)->GetPawn())
			{
				players.Add(pawn->GetActorTransform());
			}
		}
		viewpoints = players;
	}
	Super::Update(viewpoints);

	TArray<FVector> locations;
	for (const FTransform& viewpoint : viewpoints)
	{
		locations.Add(viewpoint.GetLocation());
	}
	StaticObjects->Update(MoveTemp(locations));
}

void USignificanceManagerAccelerated::RegisterStaticObject(
	UObject* object, FName tag, EPostSignificanceType type, FManagedObjectPostSignificanceFunction postSignificanceFunction)
{
	if (object)
	{
		StaticObjects->Add(object, tag, type, MoveTemp(postSignificanceFunction));
	}
}

void USignificanceManagerAccelerated::RemoveStaticObject(UObject* object)
{
	StaticObjects->Remove(object);
}

bool USignificanceManagerAccelerated::IsSignificant(const UObject* object) const
{
	return StaticObjects->IsSignificant(object);
}

int32 USignificanceManagerAccelerated::GetNumStaticObjects() const
{
	return StaticObjects->Num();
}

void USignificanceManagerAccelerated::DumpSignificanceDebugData()
{
	TArray<FManagedObjectInfo*> managed;
	GetManagedObjects(managed);
	UE_LOG(LogSignificance, Log, TEXT("%d static and %d other objects"), StaticObjects->Num(), managed.Num());
}
