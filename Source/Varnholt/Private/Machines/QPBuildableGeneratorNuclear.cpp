#include "Machines/QPBuildableGeneratorNuclear.h"

#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemDescriptorNuclearFuel.h"

AQPBuildableGeneratorNuclear::AQPBuildableGeneratorNuclear(const FObjectInitializer& initializer) : Super(initializer)
{
	mOutputInventory = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("OutputInventory"));
	mOutputInventory->SetIsReplicatedByDefault(true);
}

void AQPBuildableGeneratorNuclear::GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const
{
	Super::GetConditionalReplicatedProps(out_properties);
	out_properties.Emplace(AQPBuildableGeneratorNuclear::StaticClass(), TEXT("mCurrentGeneratorNuclearWarning"));
}

void AQPBuildableGeneratorNuclear::BeginPlay()
{
	Super::BeginPlay();
	mOutputInventory->SetReplicationRelevancyOwner(this);
	if (HasAuthority())
	{
		ForEachComponent<UQPFactoryConnectionComponent>(false,
			[this](UQPFactoryConnectionComponent* connection)
			{
				if (connection->GetDirection() == EFactoryConnectionDirection::FCD_OUTPUT)
				{
					connection->SetInventory(mOutputInventory);
				}
			});
	}
}

/** Null if the fuel leaves no waste. */
static TSubclassOf<UQPItemDescriptor> GetWaste(TSubclassOf<UQPItemDescriptor> fuel)
{
	const TSubclassOf<UQPItemDescriptorNuclearFuel> nuclear = fuel.Get();
	return nuclear ? UQPItemDescriptorNuclearFuel::GetSpentFuelClass(nuclear) : nullptr;
}

bool AQPBuildableGeneratorNuclear::IsWasteFull() const
{
	const FInventoryStack& stack = mOutputInventory->GetStackFromIndex(0);
	return stack.HasItems() && !mOutputInventory->HasEnoughSpaceForItem(stack.Item);
}

bool AQPBuildableGeneratorNuclear::CanFitWasteOfNextFuelClass() const
{
	const FInventoryStack& next = mFuelInventory->GetStackFromIndex(GetFuelInventoryIndex());
	const TSubclassOf<UQPItemDescriptor> waste = next.HasItems() ? GetWaste(next.Item.ItemClass) : nullptr;
	return !waste || mOutputInventory->HasEnoughSpaceForItem(FInventoryItem(waste));
}

void AQPBuildableGeneratorNuclear::Factory_Tick(float dt)
{
	Super::Factory_Tick(dt);
	if (!HasAuthority())
	{
		return;
	}
	TryProduceWaste();
	const EGeneratorNuclearWarning warning = IsWasteFull() ? EGeneratorNuclearWarning::GNW_WasteFull
											 : !CanFitWasteOfNextFuelClass()
												 ? EGeneratorNuclearWarning::GNW_MissmatchBetweenInputAndWaste
												 : EGeneratorNuclearWarning::GNW_None;
	if (warning != mCurrentGeneratorNuclearWarning)
	{
		mCurrentGeneratorNuclearWarning = warning;
		MarkShownValueDirty(TEXT("mCurrentGeneratorNuclearWarning"));
	}
}

void AQPBuildableGeneratorNuclear::LoadFuel()
{
	const bool isWasteDue = mWasteLeftFromCurrentFuel > 0 && GetWaste(mCurrentFuelClass);
	if (CanLoadFuel() && !isWasteDue)
	{
		Super::LoadFuel();
		const TSubclassOf<UQPItemDescriptorNuclearFuel> fuel = mCurrentFuelClass.Get();
		mWasteLeftFromCurrentFuel = fuel && GetFuelAmount() > 0 ? UQPItemDescriptorNuclearFuel::GetAmountWasteCreated(fuel) : 0;
	}
}

void AQPBuildableGeneratorNuclear::TryProduceWaste()
{
	const TSubclassOf<UQPItemDescriptor> waste = mWasteLeftFromCurrentFuel > 0 ? GetWaste(mCurrentFuelClass) : nullptr;
	if (!waste)
	{
		return;
	}
	const int32 whole = UQPItemDescriptorNuclearFuel::GetAmountWasteCreated(mCurrentFuelClass.Get());
	const FInventoryItem item(waste);
	if (mWasteLeftFromCurrentFuel > FMath::CeilToInt(GetFuelAmount() * float(whole)) &&
		mOutputInventory->HasEnoughSpaceForItem(item))
	{
		mOutputInventory->AddItem(item);
		--mWasteLeftFromCurrentFuel;
	}
}
