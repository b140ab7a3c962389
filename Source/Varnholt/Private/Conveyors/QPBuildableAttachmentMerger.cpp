#include "Conveyors/QPBuildableAttachmentMerger.h"

#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "VarnholtLog.h"

void AQPBuildableAttachmentMerger::BeginPlay()
{
	Super::BeginPlay();
	if (!HasAuthority())
	{
		return;
	}
	if (mInputs.Num() == 1)
	{
		UE_LOG(LogFactory, Warning, TEXT("%s::BeginPlay has only 1 input, not much merging can be done here."), *GetName());
	}
	if (mOutputs.Num() > 1)
	{
		UE_LOG(LogFactory, Warning, TEXT("%s::BeginPlay has more than 1 output, only the first will be used."), *GetName());
	}
	check(mInventorySize > BUFFER_SLOT_INDEX);
	mOutputs[0]->SetInventory(mBufferInventory);
	mOutputs[0]->SetInventoryAccessIndex(BUFFER_SLOT_INDEX);
	mCurrentInputIndex = FMath::Max(mCurrentInputIndex, 0) % mInputs.Num();
}

void AQPBuildableAttachmentMerger::Factory_Tick(float dt)
{
	Super::Factory_Tick(dt);
	if (!HasAuthority() || !mBufferInventory->IsIndexEmpty(BUFFER_SLOT_INDEX))
	{
		return;
	}
	for (int32 tries = 0; tries < mInputs.Num(); ++tries)
	{
		UQPFactoryConnectionComponent* const input = mInputs[mCurrentInputIndex];
		mCurrentInputIndex = (mCurrentInputIndex + 1) % mInputs.Num();
		if (TakeIntoSlot(input, BUFFER_SLOT_INDEX))
		{
			return;
		}
	}
}

void AQPBuildableAttachmentMerger::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	constexpr int32 ItemsInFirstSlot = 34;
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	if (saveVersion < ItemsInFirstSlot && mBufferInventory->GetSizeLinear() > 0)
	{
		mBufferInventory->SortInventory();
	}
}
