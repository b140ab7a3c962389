#include "Resources/QPResourceNode.h"

#include "Async/Async.h"
#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Environment/QPRadiationSettings.h"
#include "Environment/QPRadioactivitySubsystem.h"
#include "Equipment/QPResourceMiner.h"
#include "Inventory/QPInventoryComponent.h"
#include "Misc/CoreGlobals.h"
#include "Net/Replication.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPStatisticsSubsystem.h"
#include "Resources/QPResourceSettings.h"

FNodeClusterData::FNodeClusterData(AQPResourceNodeBase* node)
	: Nodes({node}), MidPoint(node->GetActorLocation()), ResourceDescriptor(node->GetResourceClass())
{
}

void AQPResourceNode::PreInitializeComponents()
{
	Super::PreInitializeComponents();
	if (HasAuthority() && mAmount != EResourceAmount::RA_Infinite && mResourcesLeft == 0)
	{
		mResourcesLeft = GetRandomResourceAmount(mAmount);
	}
}

void AQPResourceNode::BeginPlay()
{
	Super::BeginPlay();
	if (HasAuthority())
	{
		InitRadioactivity();
	}
}

void AQPResourceNode::InitResource(
	TSubclassOf<UQPResourceDescriptor> resourceClass, EResourceAmount amount, EResourcePurity purity)
{
	Super::InitResource(resourceClass);
	mPurity = purity;
	if (amount != mAmount)
	{
		mAmount = amount;
		mResourcesLeft = GetRandomResourceAmount(amount);
	}
}

FInt32Interval AQPResourceNode::GetResourceAmount(EResourceAmount amount)
{
	return amount == EResourceAmount::RA_Infinite ? FInt32Interval(-1, -1)
												  : UQPResourceSettings::Get()->mResourceAmount[int32(amount)];
}

int32 AQPResourceNode::GetRandomResourceAmount(EResourceAmount amount)
{
	check(amount < EResourceAmount::RA_MAX);
	const FInt32Interval interval = GetResourceAmount(amount);
	return interval.Max > interval.Min ? FMath::RandRange(interval.Min, interval.Max) : interval.Min;
}

int32 AQPResourceNode::ExtractResource(int32 amount)
{
	if (mAmount == EResourceAmount::RA_Infinite)
	{
		return amount;
	}
	const int32 taken = FMath::Min(amount, mResourcesLeft);
	mResourcesLeft -= taken;
	AsyncTask(ENamedThreads::GameThread,
		[self = TWeakObjectPtr<AQPResourceNode>(this)]
		{
			if (AQPResourceNode* const node = self.Get())
			{
				node->OnResourceExtracted();
			}
		});
	return taken;
}

void AQPResourceNode::OnResourceExtracted()
{
	UpdateRadioactivity();
	if (HasAuthority() && Exchange(mFlushedOnFrame, GFrameCounter) != GFrameCounter)
	{
		FlushNetDormancy();
	}
}

float AQPResourceNode::GetExtractionSpeedMultiplier() const
{
	check(mPurity < EResourcePurity::RP_MAX);
	// Negative if a damaged save has replaced the node. Extractors then stand still.
	const float purity = UQPResourceSettings::Get()->mPurityMultiplier[int32(mPurity)];
	return UQPResourceDescriptor::GetCollectSpeedMultiplier(mResourceClass) / purity;
}

int32 AQPResourceNode::GetNumResourcesPerExtract() const
{
	const float time = GetExtractionSpeedMultiplier();
	return time > 0.f ? int32(1.f / time + 1.f) * mExtractMultiplier : 0;
}

void AQPResourceNode::ExtractResourceAndGiveToPlayer(AQPCharacterPlayer* toPlayer, int32 amount)
{
	UQPInventoryComponent* const inventory = toPlayer ? toPlayer->GetInventory() : nullptr;
	// Checked before extracting, because resources that do not fit into the inventory would be lost.
	if (HasAuthority() && inventory && inventory->HasEnoughSpaceForStack(FInventoryStack(amount, GetResourceClass())))
	{
		const FInventoryStack stack(ExtractResource(amount), GetResourceClass());
		inventory->AddStack(stack);
		if (AQPStatisticsSubsystem* const statistics = AQPStatisticsSubsystem::Get(GetWorld()))
		{
			statistics->Stat_ItemsPickedUp(GetResourceClass(), toPlayer->GetControllingPlayerState(), stack.NumItems);
		}
	}
}

void AQPResourceNode::InitRadioactivity()
{
	constexpr float LeastDecay = 0.0001f;
	AQPRadioactivitySubsystem* const radioactivity = AQPRadioactivitySubsystem::Get(GetWorld());
	const int32* const amount = GetDefault<UQPRadiationSettings>()->mNodeRadiationPurityAmounts.Find(mPurity);
	if (radioactivity && amount && HasAnyResources() && UQPItemDescriptor::GetRadioactiveDecay(mResourceClass) > LeastDecay)
	{
		radioactivity->SetEmitter(this, RootComponent, FVector::ZeroVector, mResourceClass, *amount, INDEX_NONE);
	}
}

void AQPResourceNode::UpdateRadioactivity()
{
	AQPRadioactivitySubsystem* const radioactivity = AQPRadioactivitySubsystem::Get(GetWorld());
	if (radioactivity && !HasAnyResources())
	{
		radioactivity->RemoveEmitters(this);
	}
}

/** Returns the player's mining tool on the player's own computer, which controls the tool. Returns null on all other computers. */
static AQPResourceMiner* GetMinerOfLocalPlayer(const AQPCharacterPlayer* character)
{
	return character && character->IsLocallyControlled() ? character->GetActiveResourceMiner() : nullptr;
}

void AQPResourceNode::OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState&)
{
	if (AQPResourceMiner* const miner = GetMinerOfLocalPlayer(byCharacter))
	{
		miner->AttemptAutoEquipAndStartMining(this);
	}
}

void AQPResourceNode::OnUseStop_Implementation(AQPCharacterPlayer* byCharacter, const FUseState&)
{
	if (AQPResourceMiner* const miner = GetMinerOfLocalPlayer(byCharacter))
	{
		miner->StopMiningIfNotToggleBased();
	}
}

void AQPResourceNode::StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state)
{
	OnUseStop_Implementation(byCharacter, state);
}

void AQPResourceNode::UpdateUseState_Implementation(
	AQPCharacterPlayer* byCharacter, const FVector& atLocation, UPrimitiveComponent* componentHit, FUseState& out_useState)
{
	if (!mResourceClass || GetResourceForm() != EResourceForm::RF_SOLID || !HasAnyResources())
	{
		Super::UpdateUseState_Implementation(byCharacter, atLocation, componentHit, out_useState);
		return;
	}
	UQPInventoryComponent* const inventory = byCharacter->GetInventory();
	const bool isFull =
		inventory && !inventory->HasEnoughSpaceForStack(FInventoryStack(GetNumResourcesPerExtract(), mResourceClass));
	out_useState.SetUseState(isFull ? UQPUseState_NodeFullInventory::StaticClass() : UQPUseState_Valid::StaticClass());
}

FText AQPResourceNode::GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const
{
	FFormatNamedArguments arguments;
	arguments.Add(TEXT("Key"), byCharacter->GetUseKeyName());
	arguments.Add(TEXT("Ore"), GetResourceName());
	arguments.Add(TEXT("Purity"), GetResoucePurityText());
	const TCHAR* key = TEXT("World/ResourceNode/LookAtDescription/Mine/Pattern");
	if (state.State == UQPUseState_NodeFullInventory::StaticClass())
	{
		key = TEXT("World/ResourceNode/NotEnoughSpace/Pattern");
	}
	else if (state.State == UQPUseState_NonConveyorResource::StaticClass())
	{
		key = TEXT("World/ResourceNode/LookAtDescription/Pattern");
	}
	for (const AQPEquipment* const equipment : byCharacter->GetActiveEquipments())
	{
		if (IsValid(equipment) && !equipment->mEquipmentLookAtDescOverride.IsEmpty())
		{
			return FText::Format(equipment->mEquipmentLookAtDescOverride, arguments);
		}
	}
	return FText::Format(FText::FromStringTable(TEXT("General_UI"), key), arguments);
}

FText AQPResourceNode::GetResoucePurityText() const
{
	const FPurityTextPair* const pair =
		mPurityTextArray.FindByPredicate([this](const FPurityTextPair& entry) { return entry.Purity == mPurity; });
	return pair ? pair->Text : FText::FromString(StaticEnum<EResourcePurity>()->GetNameStringByValue(int64(mPurity)));
}

FText AQPResourceNode::GetResoucesLeftText() const
{
	return mAmount == EResourceAmount::RA_Infinite
			   ? FText::FromStringTable(TEXT("General_UI"), TEXT("World/ResourceNode/Amount/Infinite"))
			   : FText::FromString(FString::Printf(TEXT("%i"), mResourcesLeft));
}

void AQPResourceNode::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPResourceNode, mResourcesLeft);
}
