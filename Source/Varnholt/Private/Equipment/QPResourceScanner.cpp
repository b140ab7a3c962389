#include "Equipment/QPResourceScanner.h"

#include "Character/QPCharacterPlayer.h"
#include "Engine/Level.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Framework/QPGameplayTags.h"
#include "InputActionValue.h"
#include "Map/QPActorRepresentationManager.h"
#include "Map/QPResourceNodeRepresentation.h"
#include "Player/QPEnhancedInputComponent.h"
#include "Player/QPPlayerController.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Resources/QPResourceDeposit.h"

AQPResourceScanner::AQPResourceScanner()
{
	mArmAnimation = EArmEquipment::AE_ResourceScanner;
	mNeedsDefaultEquipmentMappingContext = false;
}

void AQPResourceScanner::BeginPlay()
{
	Super::BeginPlay();
	mLevelAddedHandle = FWorldDelegates::LevelAddedToWorld.AddUObject(this, &AQPResourceScanner::OnLevelChanged);
	mLevelRemovedHandle = FWorldDelegates::PreLevelRemovedFromWorld.AddUObject(this, &AQPResourceScanner::OnLevelChanged);
}

void AQPResourceScanner::EndPlay(const EEndPlayReason::Type reason)
{
	FWorldDelegates::LevelAddedToWorld.Remove(mLevelAddedHandle);
	FWorldDelegates::PreLevelRemovedFromWorld.Remove(mLevelRemovedHandle);
	Super::EndPlay(reason);
}

void AQPResourceScanner::OnLevelChanged(ULevel*, UWorld* world)
{
	mAreClustersOutdated |= world == GetWorld();
}

void AQPResourceScanner::AddEquipmentActionBindings()
{
	Super::AddEquipmentActionBindings();
	if (UQPEnhancedInputComponent* const input = Cast<UQPEnhancedInputComponent>(InputComponent.Get()))
	{
		for (const ETriggerEvent event : {ETriggerEvent::Triggered, ETriggerEvent::Canceled, ETriggerEvent::Completed})
		{
			input->BindActionByTag(
				FQPGameplayTags::Input.Equipment_ResourceScanner_Scan, event, this, &AQPResourceScanner::Input_Scan);
		}
	}
}

void AQPResourceScanner::Input_Scan(const FInputActionValue& actionValue)
{
	actionValue.IsNonZero() ? OnScanPressed() : OnScanReleased();
}

bool AQPResourceScanner::IsForbidden() const
{
	const AQPCharacterPlayer* const character = GetInstigatorCharacter();
	const AQPPlayerController* const controller = character ? character->GetQPPlayerController() : nullptr;
	return controller && controller->GetDisabledInputGate().mResourceScanner;
}

void AQPResourceScanner::OnScanPressed()
{
	if (!mIsPressingScan && !IsForbidden())
	{
		mIsPressingScan = true;
		mLastPressedTimeStamp = GetWorld()->GetTimeSeconds();
	}
}

void AQPResourceScanner::Tick(float dt)
{
	Super::Tick(dt);
	if (mIsPressingScan && !mIsWaitingForSelectionUI &&
		GetWorld()->GetTimeSeconds() - mLastPressedTimeStamp >= mHoldDownDurationForUI)
	{
		mIsWaitingForSelectionUI = ShowResourceDescriptorSelectUI();
	}
}

void AQPResourceScanner::OnScanReleased()
{
	if (!Exchange(mIsPressingScan, false))
	{
		return;
	}
	mIsWaitingForSelectionUI = false;
	CloseResourceDescriptorSelectUI();
	if (mResourceDescriptorToScanFor && !IsForbidden())
	{
		TArray<FNodeClusterData> clusters = GetClosetClusters();
		SplitNearbyClusters(clusters);
		PlayClusterEffects(clusters);
		ScanReleased();
	}
}

void AQPResourceScanner::SetResourceDescriptorToScanFor(TSubclassOf<UQPResourceDescriptor> resource)
{
	mResourceDescriptorToScanFor = resource;
	mIsWaitingForSelectionUI = false;
}

void AQPResourceScanner::UnEquip()
{
	if (IsLocalInstigator())
	{
		mIsPressingScan = false;
		mIsWaitingForSelectionUI = false;
		CloseResourceDescriptorSelectUI();
	}
	Super::UnEquip();
}

void AQPResourceScanner::ScanReleased()
{
	if (IsLocalInstigator())
	{
		PlayScanReleasedEffect();
	}
	HasAuthority() ? Multicast_ScanReleased() : Server_ScanReleased();
}

void AQPResourceScanner::Server_ScanReleased_Implementation()
{
	ScanReleased();
}

void AQPResourceScanner::Multicast_ScanReleased_Implementation()
{
	if (!IsLocalInstigator())
	{
		PlayScanReleasedEffect();
	}
}

TArray<TSubclassOf<UQPResourceDescriptor>> AQPResourceScanner::GetScannableResources() const
{
	const AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(this);
	return unlocks ? unlocks->GetScannableResources() : TArray<TSubclassOf<UQPResourceDescriptor>>();
}

void AQPResourceScanner::GenerateNodeClusters()
{
	mAreClustersOutdated = false;
	mNodeClusters.Empty();
	TArray<AQPResourceNodeBase*> remaining;
	for (AQPResourceNodeBase* const node : TActorRange<AQPResourceNodeBase>(GetWorld()))
	{
		if (!node->IsA<AQPResourceDeposit>())
		{
			remaining.Add(node);
		}
	}
	while (!remaining.IsEmpty())
	{
		AQPResourceNodeBase* const seed = remaining.Pop();
		FNodeClusterData cluster(seed);
		cluster.MidPoint = FVector::ZeroVector;
		GetNodesWithinDistance(*seed, FMath::Square(mDistBetweenNodesInCluster), cluster.Nodes, remaining);
		for (const AQPResourceNodeBase* const node : cluster.Nodes)
		{
			cluster.MidPoint += node->GetActorLocation() / cluster.Nodes.Num();
		}
		mNodeClusters.Add(cluster);
	}
}

void AQPResourceScanner::GetNodesWithinDistance(const AQPResourceNodeBase& node, float distanceSquared,
	TArray<TObjectPtr<AQPResourceNodeBase>>& inout_cluster, TArray<AQPResourceNodeBase*>& inout_remaining) const
{
	for (int32 index = inout_remaining.Num() - 1; index >= 0; index = FMath::Min(index, inout_remaining.Num()) - 1)
	{
		AQPResourceNodeBase* const other = inout_remaining[index];
		if (other->GetResourceClass() == node.GetResourceClass() && other->GetResourceNodeType() == node.GetResourceNodeType() &&
			float(FVector::DistSquared(other->GetActorLocation(), node.GetActorLocation())) <= distanceSquared)
		{
			inout_remaining.RemoveAtSwap(index);
			inout_cluster.Add(other);
			GetNodesWithinDistance(*other, distanceSquared, inout_cluster, inout_remaining);
		}
	}
}

// Clusters that appear on the compass

TArray<FNodeClusterData> AQPResourceScanner::GetClosetClusters()
{
	const AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(this);
	const APawn* const pawn = GetInstigator();
	if (!unlocks || !pawn)
	{
		return {};
	}
	if (mAreClustersOutdated)
	{
		GenerateNodeClusters();
	}
	const FVector eyes = pawn->GetPawnViewLocation();
	const auto getDistance = [&eyes](const FNodeClusterData& cluster)
	{ return float(FVector::DistSquared(eyes, cluster.MidPoint)); };
	const auto isScannable = [&](const AQPResourceNodeBase* node) {
		return IsValid(node) && unlocks->IsNodeScannable({mResourceDescriptorToScanFor, node->GetResourceNodeType()});
	};

	TArray<FNodeClusterData> closest;
	for (const FNodeClusterData& cluster : mNodeClusters)
	{
		if (cluster.ResourceDescriptor != mResourceDescriptorToScanFor || !cluster.Nodes.ContainsByPredicate(isScannable))
		{
			continue;
		}
		int32 place = closest.Num();
		while (place > 0 && getDistance(closest[place - 1]) > getDistance(cluster))
		{
			--place;
		}
		if (place < mNrOfClosestClustersToMark)
		{
			closest.Insert(cluster, place);
			closest.SetNum(FMath::Min(closest.Num(), mNrOfClosestClustersToMark));
		}
	}
	return closest;
}

void AQPResourceScanner::SplitNearbyClusters(TArray<FNodeClusterData>& inout_clusters) const
{
	const FVector eyes = GetInstigator() ? GetInstigator()->GetPawnViewLocation() : FVector::ZeroVector;
	const auto isNear = [&](const AQPResourceNodeBase* node)
	{ return IsValid(node) && FVector::Dist(node->GetActorLocation(), eyes) < mUnclusterRange; };
	TArray<FNodeClusterData> result;
	for (const FNodeClusterData& cluster : inout_clusters)
	{
		if (cluster.Nodes.Num() < 2 || !cluster.Nodes.ContainsByPredicate(isNear))
		{
			result.Add(cluster);
			continue;
		}
		for (AQPResourceNodeBase* const node : cluster.Nodes)
		{
			if (IsValid(node))
			{
				result.Add(FNodeClusterData(node));
			}
		}
	}
	inout_clusters = MoveTemp(result);
}

void AQPResourceScanner::CreateResourceNodeRepresentations(const FNodeClusterData& cluster)
{
	AQPActorRepresentationManager* const manager = AQPActorRepresentationManager::Get(this);
	if (!manager)
	{
		return;
	}
	UQPResourceNodeRepresentation* const mark =
		CastChecked<UQPResourceNodeRepresentation>(manager->CreateNewRepresentationNoActor(cluster.MidPoint,
			UQPResourceDescriptor::GetCompasTexture(cluster.ResourceDescriptor), FLinearColor::White, mRepresentationLifeSpan,
			true, false, ERepresentationType::RT_Resource, UQPResourceNodeRepresentation::StaticClass()));
	mark->SetNodes(cluster.Nodes);
	manager->AddRepresentation(mark);
	for (AQPResourceNodeBase* const node : cluster.Nodes)
	{
		if (IsValid(node))
		{
			node->ScanResourceNode_Local(mRepresentationLifeSpan);
		}
	}
}
