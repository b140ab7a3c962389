#include "Conveyors/QPBuildableAttachmentSplitter.h"

#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Inventory/QPInventoryComponent.h"

void AQPBuildableAttachmentSplitter::BeginPlay()
{
	Super::BeginPlay();
	if (!HasAuthority())
	{
		return;
	}
	WarnOfUselessConnections();
	check(mInventorySize >= mOutputs.Num());
	for (int32 index = 0; index < mOutputs.Num(); ++index)
	{
		mOutputs[index]->SetInventory(mBufferInventory);
		mOutputs[index]->SetInventoryAccessIndex(index);
	}
	// The saved index is -1 if no item has passed yet. It may be too high if the class had more outputs then.
	mCurrentOutputIndex = FMath::Max(mCurrentOutputIndex, 0) % mOutputs.Num();
}

void AQPBuildableAttachmentSplitter::Factory_Tick(float dt)
{
	Super::Factory_Tick(dt);
	if (!HasAuthority())
	{
		return;
	}
	for (UQPFactoryConnectionComponent* const input : mInputs)
	{
		for (int32 tries = 0; tries < mOutputs.Num() && input->IsConnected(); ++tries)
		{
			const int32 slot = mCurrentOutputIndex;
			const bool isFree = mOutputs[slot]->IsConnected() && mBufferInventory->IsIndexEmpty(slot);
			if (isFree && !TakeIntoSlot(input, slot))
			{
				break;
			}
			mCurrentOutputIndex = (slot + 1) % mOutputs.Num();
		}
	}
}
