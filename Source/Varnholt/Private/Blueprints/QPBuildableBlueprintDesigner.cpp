#include "Blueprints/QPBuildableBlueprintDesigner.h"

#include "Blueprints/QPBlueprintDesignerHologram.h"
#include "Blueprints/QPBlueprintDismantleDisqualifiers.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Buildables/QPDismantleHelpers.h"
#include "Character/QPCharacterPlayer.h"
#include "CollisionShape.h"
#include "Components/BoxComponent.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "Engine/OverlapResult.h"
#include "Engine/World.h"
#include "Holograms/BuildingQueries.h"
#include "Inventory/QPInventoryComponent.h"
#include "Net/Replication.h"
#include "Storage/QPBuildableStorage.h"
#include "TimerManager.h"

AQPBuildableBlueprintDesigner::AQPBuildableBlueprintDesigner()
{
	mHologramClass = AQPBlueprintDesignerHologram::StaticClass();
	const auto setUp = [this](USceneComponent* component)
	{
		component->SetupAttachment(RootComponent);
		component->SetMobility(EComponentMobility::Static);
	};
	setUp(mCollisionComponent = CreateDefaultSubobject<UBoxComponent>(TEXT("BoxComponent")));
	mCollisionComponent->SetCanEverAffectNavigation(false);
	mCollisionComponent->SetCollisionProfileName(TEXT("BuildingMesh"));
	setUp(mDesignerBoxMesh = CreateDefaultSubobject<UStaticMeshComponent>(TEXT("DesignAreaMesh")));
	mDesignerBoxMesh->SetCanEverAffectNavigation(false);
	mDesignerBoxMesh->SetCollisionEnabled(ECollisionEnabled::NoCollision);
	setUp(mTerminalMesh = CreateDefaultSubobject<UQPColoredInstanceMeshProxy>(TEXT("TerminalMesh")));
	setUp(mRefundLocationComponent = CreateDefaultSubobject<USceneComponent>(TEXT("RefundLocation")));
	setUp(mFloorMeshComponent = CreateDefaultSubobject<UInstancedStaticMeshComponent>(TEXT("FloorMesh")));
	setUp(mStorageLocation = CreateDefaultSubobject<USceneComponent>(TEXT("StorageLocation")));
}

void AQPBuildableBlueprintDesigner::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildableBlueprintDesigner, mStorage);
	DOREPLIFETIME(AQPBuildableBlueprintDesigner, mBuildables);
	DOREPLIFETIME(AQPBuildableBlueprintDesigner, mCurrentRecordData);
	DOREPLIFETIME(AQPBuildableBlueprintDesigner, mCurrentCost);
}

void AQPBuildableBlueprintDesigner::BeginPlay()
{
	Super::BeginPlay();
	OnRep_Storage();
	if (AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld()))
	{
		blueprints->AddBlueprintDesigner(this);
	}
	LayFloor();
	GenerateIntersectionBoxes();
	if (HasAuthority())
	{
		// Updates the cost of the contents, which is not known after loading.
		ScheduleBuildingsChanged();
	}
}

void AQPBuildableBlueprintDesigner::EndPlay(const EEndPlayReason::Type reason)
{
	if (AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld()))
	{
		blueprints->RemoveBlueprintDesigner(this);
	}
	Super::EndPlay(reason);
}

double AQPBuildableBlueprintDesigner::GetFloorHeight() const
{
	return mCollisionComponent->GetRelativeLocation().Z +
		   mCollisionComponent->GetUnscaledBoxExtent().Z * mCollisionComponent->GetComponentScale().Z;
}

void AQPBuildableBlueprintDesigner::GetOffsetTransform(FTransform& out_transform) const
{
	out_transform = GetActorTransform();
	out_transform.SetLocation(GetFloorCenter());
}

FVector AQPBuildableBlueprintDesigner::ToLocal(const FVector& location) const
{
	return GetActorQuat().UnrotateVector(location - GetFloorCenter());
}

double AQPBuildableBlueprintDesigner::GetDistanceToEdge(const FVector& local) const
{
	const FVector2D beyond = FVector2D(local).GetAbs() - FVector2D(GetBlueprintDesignerSize()) / 2;
	return beyond.GetMax() > 0 ? FVector2D(FMath::Max(beyond.X, 0.), FMath::Max(beyond.Y, 0.)).Size() : -beyond.GetMax();
}

bool AQPBuildableBlueprintDesigner::IsLocationInsideDesigner(const FVector& location) const
{
	constexpr double Tolerance = 10.;
	const FVector size = GetBlueprintDesignerSize();
	const FVector local = ToLocal(location);
	return FMath::Abs(local.X) <= size.X / 2 + Tolerance && FMath::Abs(local.Y) <= size.Y / 2 + Tolerance &&
		   local.Z >= -Tolerance && local.Z <= size.Z + Tolerance;
}

bool AQPBuildableBlueprintDesigner::IsLocationOnPerimeterOfDesigner(const FVector& location) const
{
	const FVector local = ToLocal(location);
	return FVector2D(GetDistanceToEdge(local), local.Z).SizeSquared() < 1. || local.Z < UE_KINDA_SMALL_NUMBER;
}

bool AQPBuildableBlueprintDesigner::IsTransformOnPerimeterOfDesigner(const FTransform& transform) const
{
	constexpr double Tolerance = 1.;
	const FVector local = ToLocal(transform.GetLocation());
	return GetDistanceToEdge(local) < Tolerance || (IsLocationInsideDesigner(transform.GetLocation()) && local.Z < Tolerance);
}

void AQPBuildableBlueprintDesigner::LayFloor()
{
	mFloorMeshComponent->SetStaticMesh(mFloorMeshTile);
	mFloorMeshComponent->ClearInstances();
	for (int32 x = 0; x < mDimensions.X; ++x)
	{
		for (int32 y = 0; y < mDimensions.Y; ++y)
		{
			mFloorMeshComponent->AddInstance(
				FTransform(FVector(x - mDimensions.X / 2. + 0.5, y - mDimensions.Y / 2. + 0.5, 0) * CellSize));
		}
	}
	mFloorMeshComponent->MarkRenderStateDirty();
}

void AQPBuildableBlueprintDesigner::OnBuildEffectFinished()
{
	Super::OnBuildEffectFinished();
	mFloorMeshComponent->SetStaticMesh(mFloorMeshTile);
	mFloorMeshComponent->MarkRenderStateDirty();
}

void AQPBuildableBlueprintDesigner::GenerateIntersectionBoxes()
{
	constexpr double WallExtent = 10.;
	constexpr double WallDistance = 20.;
	constexpr double Margin = 500.;
	const FVector half = GetBlueprintDesignerSize() / 2;
	const FVector base = mCollisionComponent->GetUnscaledBoxExtent() * mCollisionComponent->GetComponentScale();
	const double floor = GetFloorHeight();

	TArray<FQPClearanceData> boxes;
	const auto add = [&boxes](EClearanceType type, const FVector& center, const FVector& extent)
	{
		FQPClearanceData& box = boxes.AddDefaulted_GetRef();
		box.Type = type;
		box.ClearanceBox = FBox(-extent, extent);
		box.RelativeTransform = FTransform(center);
	};
	constexpr EClearanceType blocking = EClearanceType::CT_BlockEverything;
	add(EClearanceType::CT_Soft, mCollisionComponent->GetRelativeLocation(), base + FVector(Margin, Margin, 0));
	for (const double side : {1., -1.})
	{
		add(blocking, FVector(side * (half.X + WallDistance), 0, floor + half.Z), FVector(WallExtent, half.Y, half.Z));
		add(blocking, FVector(0, side * (half.Y + WallDistance), floor + half.Z), FVector(half.X, WallExtent, half.Z));
	}
	add(blocking, FVector(0, 0, floor + half.Z * 2 + WallExtent), FVector(half.X, half.Y, WallExtent));
	add(blocking, FVector(0, 0, floor - WallExtent - 1), FVector(half.X, half.Y, WallExtent));
	AddClearanceData(boxes);
}

void AQPBuildableBlueprintDesigner::BuildTiledMeshes(UInstancedStaticMeshComponent* component, FIntVector dimensions)
{
	component->ClearInstances();
	const FVector origin = component->GetComponentLocation();
	for (const int32 height : {0, dimensions.Z})
	{
		for (int32 x = 0; x < dimensions.X; ++x)
		{
			for (int32 y = 0; y < dimensions.Y; ++y)
			{
				const FVector tile(x + 0.5 - dimensions.X / 2, y + 0.5 - dimensions.Y / 2, height);
				component->AddInstance(FTransform(origin + tile * CellSize));
			}
		}
	}
	component->MarkRenderStateDirty();
}

void AQPBuildableBlueprintDesigner::SetStorage(AQPBuildableStorage* storage)
{
	mStorage = storage;
	MarkChanged(mStorage);
	OnRep_Storage();
}

void AQPBuildableBlueprintDesigner::OnRep_Storage()
{
	if (mStorage)
	{
		mStorage->SetParentBuildableActor(this);
	}
}

UQPInventoryComponent* AQPBuildableBlueprintDesigner::GetStorageInventory() const
{
	return IsValid(mStorage.Get()) ? mStorage->GetStorageInventory() : nullptr;
}

UQPInventoryComponent* AQPBuildableBlueprintDesigner::GetInteractingPlayerInventory() const
{
	const TArray<TObjectPtr<AQPCharacterPlayer>>& players = GetInteractingPlayers();
	return players.IsEmpty() || !players[0] ? nullptr : players[0]->GetInventory();
}

void AQPBuildableBlueprintDesigner::RegisterInteractingPlayer_Implementation(AQPCharacterPlayer* player)
{
	Super::RegisterInteractingPlayer_Implementation(player);
	if (IsValid(mStorage.Get()))
	{
		Execute_RegisterInteractingPlayer(mStorage, player);
	}
	RecalculateBlueprintCost();
}

void AQPBuildableBlueprintDesigner::UnregisterInteractingPlayer_Implementation(AQPCharacterPlayer* player)
{
	Super::UnregisterInteractingPlayer_Implementation(player);
	if (IsValid(mStorage.Get()))
	{
		Execute_UnregisterInteractingPlayer(mStorage, player);
	}
}

// Buildings in the designer

void AQPBuildableBlueprintDesigner::GatherBuildables(TArray<AQPBuildable*>& out_buildables) const
{
	TArray<FOverlapResult> overlaps;
	GetWorld()->OverlapMultiByChannel(overlaps, GetActorLocation(), GetActorQuat(), ECC_Pawn,
		FCollisionShape::MakeBox(mCollisionComponent->GetScaledBoxExtent()));
	for (const FOverlapResult& overlap : overlaps)
	{
		AQPBuildable* const buildable = Cast<AQPBuildable>(FindActorOf(overlap));
		if (buildable && !buildable->IsA<AQPBuildableBlueprintDesigner>())
		{
			out_buildables.AddUnique(buildable);
		}
	}
}

void AQPBuildableBlueprintDesigner::OnBuildableConstructedInsideDesigner(AQPBuildable* buildable)
{
	mBuildables.AddUnique(buildable);
	MarkChanged(mBuildables);
	ScheduleBuildingsChanged();
}

void AQPBuildableBlueprintDesigner::OnBuildableChangedInsideDesigner(AQPBuildable* buildable)
{
	if (HasAuthority() && mBuildables.Contains(buildable))
	{
		ScheduleBuildingsChanged();
	}
}

void AQPBuildableBlueprintDesigner::OnBuildableDismantledInsideDesigner(AQPBuildable* buildable)
{
	// Only on the server, because clients get the list by replication.
	if (!mIsDismantlingAll && HasAuthority() && mBuildables.Contains(buildable))
	{
		mBuildables.Remove(buildable);
		MarkChanged(mBuildables);
		ScheduleBuildingsChanged();
	}
}

void AQPBuildableBlueprintDesigner::ScheduleBuildingsChanged()
{
	if (!Exchange(mIsChangeScheduled, true))
	{
		GetWorldTimerManager().SetTimerForNextTick(
			FTimerDelegate::CreateUObject(this, &AQPBuildableBlueprintDesigner::OnBuildingsChanged));
	}
}

void AQPBuildableBlueprintDesigner::OnBuildingsChanged()
{
	mIsChangeScheduled = false;
	RecalculateBlueprintCost();
}

void AQPBuildableBlueprintDesigner::RecalculateBlueprintCost()
{
	if (HasAuthority())
	{
		mCurrentCost.Reset();
		CalculateBlueprintCost(mCurrentCost);
		MarkChanged(mCurrentCost);
		OnRep_CostChanged();
	}
}

void AQPBuildableBlueprintDesigner::OnRep_CostChanged()
{
	OnBlueprintCostChanged.Broadcast(mCurrentCost);
}

void AQPBuildableBlueprintDesigner::CalculateBlueprintCost(TArray<FItemAmount>& out_cost) const
{
	const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	if (HasAuthority() && blueprints)
	{
		blueprints->CalculateBlueprintCost(TArray<AQPBuildable*>(mBuildables), out_cost);
	}
}

void AQPBuildableBlueprintDesigner::GetCurrentBuildablesDismantleRefund(
	TArray<FInventoryStack>& out_refund, bool noBuildCost) const
{
	out_refund.Reset();
	FDismantleHelpers::AppendRefunds(TArray<AActor*>(mBuildables), noBuildCost, out_refund);
}

bool AQPBuildableBlueprintDesigner::CanDismantle_Implementation() const
{
	return !mBuildables.ContainsByPredicate([](const TObjectPtr<AQPBuildable>& buildable) { return IsValid(buildable.Get()); }) &&
		   Super::CanDismantle_Implementation();
}

void AQPBuildableBlueprintDesigner::GetChildDismantleActors_Implementation(TArray<AActor*>& out_childDismantleActors) const
{
	if (mStorage)
	{
		out_childDismantleActors.AddUnique(mStorage);
	}
}

void AQPBuildableBlueprintDesigner::GetDismantleDependencies_Implementation(TArray<AActor*>& out_dismantleDependencies) const
{
	Super::GetDismantleDependencies_Implementation(out_dismantleDependencies);
	out_dismantleDependencies.Append(mBuildables);
}

void AQPBuildableBlueprintDesigner::GetDismantleDisqualifiers_Implementation(
	TArray<TSubclassOf<UQPConstructDisqualifier>>& out_dismantleDisqualifiers, const TArray<AActor*>& allSelectedActors) const
{
	if (mBuildables.ContainsByPredicate([&allSelectedActors](const TObjectPtr<AQPBuildable>& buildable)
			{ return IsValid(buildable.Get()) && !allSelectedActors.Contains(buildable.Get()); }))
	{
		out_dismantleDisqualifiers.AddUnique(UQPDDBuildablesInsideBlueprintDesigner::StaticClass());
	}
}
