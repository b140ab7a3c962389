#include "Conveyors/QPFactoryConnectionComponent.h"

#include "Buildables/QPBuildable.h"

void UQPFactoryConnectionComponent::OnRegister()
{
	Super::OnRegister();
	mOuterBuildable = GetOwner<AQPBuildable>();
	mHasConnectedComponent = mConnectedComponent != nullptr;
}

void UQPFactoryConnectionComponent::SetConnection(UQPFactoryConnectionComponent* other)
{
	check(other && !mConnectedComponent && !other->mConnectedComponent);
	mConnectedComponent = other;
	mHasConnectedComponent = true;
	other->mConnectedComponent = this;
	other->mHasConnectedComponent = true;
}

void UQPFactoryConnectionComponent::ClearConnection()
{
	if (UQPFactoryConnectionComponent* const other = mConnectedComponent)
	{
		other->mConnectedComponent = nullptr;
		other->mHasConnectedComponent = false;
	}
	mConnectedComponent = nullptr;
	mHasConnectedComponent = false;
}
