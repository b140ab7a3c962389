#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Buildables/QPFactoryLegsComponent.h"
#include "BuildGun/QPBuildGun.h"
#include "Components/BoxComponent.h"
#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Engine/World.h"
#include "Environment/Foliage/QPFoliageIdentifier.h"
#include "Environment/Foliage/QPFoliageRemovalSubsystem.h"
#include "GameFramework/Pawn.h"
#include "Holograms/QPBuildableHologram.h"
#include "Inventory/QPInventoryComponent.h"
#include "Pipes/QPPipeConnectionComponentBase.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPPowerConnectionComponent.h"
#include "VarnholtLog.h"

void AQPBuildableHologram::ClearPlants(const AQPBuildable& buildable)
{
	constexpr double Beside = 50;
	/** Box from which plants are removed, and the transform from its local space to world space */
	struct FCleared
	{
		FTransform Place;
		FBox Box;
	};
	TArray<FCleared> cleared;
	FBox reach(ForceInit);
	/** Cells of a horizontal grid that the boxes touch. Excludes most plants beside a long road without testing hundreds of boxes. */
	TSet<FIntPoint> cells;
	const auto getCell = [](const FVector& place)
	{
		constexpr double CellSize = 1000.;
		return FIntPoint(FMath::FloorToInt(place.X / CellSize), FMath::FloorToInt(place.Y / CellSize));
	};
	const auto add = [&](const FTransform& place, const FBox& box)
	{
		cleared.Add({place, box.ExpandBy(Beside)});
		const FBox bounds = cleared.Last().Box.TransformBy(place);
		reach += bounds;
		const FIntPoint last = getCell(bounds.Max);
		for (FIntPoint cell = getCell(bounds.Min); cell.X <= last.X; ++cell.X)
		{
			for (cell.Y = getCell(bounds.Min).Y; cell.Y <= last.Y; ++cell.Y)
			{
				cells.Add(cell);
			}
		}
	};
	if (const FBox box = buildable.GetCombinedClearanceBox(); box.IsValid)
	{
		add(buildable.GetActorTransform(), box);
	}
	// Buildings such as roads and tracks have collision boxes along their spline.
	buildable.ForEachComponent<UBoxComponent>(false,
		[&add](const UBoxComponent* box)
		{
			if (box->BodyInstance.GetResponseToChannel(ECC_Pawn) == ECR_Block)
			{
				const FVector extent = box->GetUnscaledBoxExtent();
				add(box->GetComponentTransform(), FBox(-extent, extent));
			}
		});
	AQPFoliageRemovalSubsystem* const foliage = AQPFoliageRemovalSubsystem::Get(buildable.GetWorld());
	if (!foliage || cleared.IsEmpty())
	{
		return;
	}
	// Searches only once, around all boxes in `cleared`, because a search is slow in a forest. The results are filtered below.
	TMap<UHierarchicalInstancedStaticMeshComponent*, TArray<int32>> found;
	foliage->GetFoliageWithinRadius(reach.GetCenter(), float(reach.GetExtent().Size()), found);
	for (auto& [plants, instances] : found)
	{
		if (!AQPFoliageRemovalSubsystem::HasIdentifier(plants, UQPFoliageIdentifier_RemovableByBuildings::StaticClass()))
		{
			continue;
		}
		instances.RemoveAll(
			[&, plants = plants](int32 instance)
			{
				FTransform plant;
				plants->GetInstanceTransform(instance, plant, true);
				return !cells.Contains(getCell(plant.GetLocation())) ||
					   !cleared.ContainsByPredicate([&](const FCleared& part)
						   { return part.Box.IsInside(part.Place.InverseTransformPosition(plant.GetLocation())); });
			});
		foliage->RemoveFoliageInstances(nullptr, plants, instances);
	}
}

// Construction

AActor* AQPBuildableHologram::Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID)
{
	check(mBuildClass);
	AQPBuildableSubsystem* const buildableSubsystem = AQPBuildableSubsystem::Get(GetWorld());
	check(buildableSubsystem);
	AQPBuildable* const buildable = buildableSubsystem->BeginSpawnBuildable(mBuildClass.Get(), GetActorTransform());
	check(buildable);
	if (IsValid(mBlueprintDesigner.Get()) && !IsUpgrade())
	{
		buildable->SetInsideBlueprintDesigner(mBlueprintDesigner);
		mBlueprintDesigner->OnBuildableConstructedInsideDesigner(buildable);
	}
	buildable->bDeferBeginPlay = true;
	PreConfigureActor(buildable);
	ConfigureActor(buildable);
	ReceiveConfigureActor(buildable);
	ConfigureBuildEffect(buildable);
	buildable->FinishSpawning(FTransform::Identity, true);
	ConfigureComponents(buildable);
	ReceiveConfigureComponents(buildable);
	buildable->SetNetConstructionID(constructionID);
	buildable->DeferredBeginPlay();
	ClearPlants(*buildable);
	for (AQPHologram* const child : mChildren)
	{
		if (IsValid(child) && !child->IsDisabled())
		{
			if (AActor* const built = child->Construct(out_children, constructionID))
			{
				out_children.Add(built);
			}
		}
	}
	return buildable;
}

void AQPBuildableHologram::ConfigureActor(AQPBuildable* inBuildable) const
{
	check(inBuildable);
	inBuildable->SetBuiltWithRecipe(mRecipe);
	if (const AQPBuildable* const old = Cast<AQPBuildable>(GetUpgradedActor()))
	{
		inBuildable->TakePlaceOf(*old, mRecipe);
	}
}

void AQPBuildableHologram::ConfigureBuildEffect(AQPBuildable* inBuildable) const
{
	if (!mSuppressBuildEffect)
	{
		inBuildable->PlayBuildEffects(mConstructionInstigator);
	}
}

void AQPBuildableHologram::ConfigureComponents(AQPBuildable* inBuildable) const
{
	check(inBuildable);
	if (UQPFactoryLegsComponent* const legs = inBuildable->FindComponentByClass<UQPFactoryLegsComponent>(); legs && mLegs)
	{
		legs->SetFeetOffsets(mLegs->GetCachedFeetOffsets());
	}
	if (AActor* const upgraded = GetUpgradedActor())
	{
		RejoinConnections(inBuildable, upgraded);
		RejoinPipes(inBuildable, upgraded);
		RejoinWires(inBuildable, upgraded);
	}
}

// Connections of the replaced building

void AQPBuildableHologram::RejoinConnections(AQPBuildable* newBuildable, AActor* upgradedActor) const
{
	constexpr double MostOpposed = -0.9;
	TArray<UQPFactoryConnectionComponent*> oldConnections;
	upgradedActor->GetComponents(oldConnections);
	for (UQPFactoryConnectionComponent* const old : oldConnections)
	{
		UQPFactoryConnectionComponent* const partner = old->GetConnection();
		if (!partner)
		{
			continue;
		}
		UQPFactoryConnectionComponent* nearest = nullptr;
		float best = TNumericLimits<float>::Max();
		newBuildable->ForEachComponent<UQPFactoryConnectionComponent>(false,
			[&](UQPFactoryConnectionComponent* connection)
			{
				const float distance =
					float(FVector::DistSquared(connection->GetConnectorLocation(), partner->GetConnectorLocation()));
				if (!connection->IsConnected() && distance <= best && partner->CanConnectTo(connection) &&
					(connection->GetForwardVector() | partner->GetForwardVector()) <= MostOpposed)
				{
					nearest = connection;
					best = distance;
				}
			});
		if (nearest)
		{
			partner->ClearConnection();
			partner->SetConnection(nearest);
		}
		else
		{
			UE_LOG(LogHologram, Error,
				TEXT("AQPBuildableHologram::ConfigureComponents: Could not find matching connection when upgrading actor \"%s\" "
					 "to \"%s\". "
					 "The connection which failed to upgrade is: %s"),
				*upgradedActor->GetClass()->GetName(), *newBuildable->GetClass()->GetName(), *old->GetName());
		}
	}
}

/** Returns true if the connection types allow a wire between `a` and `b`. */
static bool AreOfSameKind(const UQPCircuitConnectionComponent* a, const UQPCircuitConnectionComponent* b)
{
	const UQPPowerConnectionComponent* const powerA = Cast<UQPPowerConnectionComponent>(a);
	const UQPPowerConnectionComponent* const powerB = Cast<UQPPowerConnectionComponent>(b);
	if (!powerA || !powerB)
	{
		return true;
	}
	const EPowerConnectionType typeA = powerA->GetPowerConnectionType();
	const EPowerConnectionType typeB = powerB->GetPowerConnectionType();
	return typeA == typeB || typeA == EPowerConnectionType::PCT_Any || typeB == EPowerConnectionType::PCT_Any;
}

void AQPBuildableHologram::RejoinWires(AQPBuildable* newBuildable, AActor* upgradedActor) const
{
	TArray<UQPCircuitConnectionComponent*> oldConnections;
	upgradedActor->GetComponents(oldConnections);
	AQPBuildGun* const gun = GetBuildGun();
	TArray<FInventoryStack> refund;
	for (UQPCircuitConnectionComponent* const old : oldConnections)
	{
		TArray<AQPBuildableWire*> wires;
		old->GetWires(wires);
		for (AQPBuildableWire* const wire : wires)
		{
			TArray<FInventoryStack> price;
			IQPDismantleInterface::Execute_GetDismantleRefund(wire, price, gun && gun->IsBuildingFree());
			UQPCircuitConnectionComponent* const partner = wire->GetOppositeConnection(old);
			wire->Disconnect();
			UQPCircuitConnectionComponent* nearest = nullptr;
			float best = TNumericLimits<float>::Max();
			newBuildable->ForEachComponent<UQPCircuitConnectionComponent>(false,
				[&](UQPCircuitConnectionComponent* connection)
				{
					const float distance =
						partner ? float(FVector::DistSquared(connection->GetComponentLocation(), old->GetComponentLocation()))
								: best;
					if (partner && distance <= best && connection->GetNumFreeConnections() > 0 &&
						AreOfSameKind(connection, partner))
					{
						nearest = connection;
						best = distance;
					}
				});
			if (!nearest || !wire->Connect(partner, nearest))
			{
				UE_LOG(LogHologram, Warning, TEXT("Was unable to reattach wire to new buildable during upgrade."));
				refund.Append(price);
				IQPDismantleInterface::Execute_Dismantle(wire);
			}
		}
	}
	if (gun)
	{
		gun->GiveBack(refund);
	}
}

void AQPBuildableHologram::RejoinPipes(AQPBuildable* newBuildable, AActor* upgradedActor) const
{
	constexpr double SamePlace = 50.;
	TArray<UQPPipeConnectionComponentBase*> oldConnections;
	upgradedActor->GetComponents(oldConnections);
	for (UQPPipeConnectionComponentBase* const old : oldConnections)
	{
		newBuildable->ForEachComponent<UQPPipeConnectionComponentBase>(false,
			[old](UQPPipeConnectionComponentBase* connection)
			{
				const bool isThere =
					FVector::Dist(connection->GetConnectorLocation(), old->GetConnectorLocation()) <= SamePlace &&
					(connection->GetConnectorNormal() | old->GetConnectorNormal()) > 0;
				if (isThere && old->IsConnected() && !connection->IsConnected())
				{
					connection->SetConnection(old->TakePartner());
				}
			});
	}
}
