#include "Conveyors/QPBuildableConveyorBase.h"

#include "Conveyors/QPFactoryConnectionComponent.h"

AQPBuildableConveyorBase::AQPBuildableConveyorBase()
{
	mFactoryTickFunction.bCanEverTick = true;
	mConnection0 = CreateDefaultSubobject<UQPFactoryConnectionComponent>(TEXT("ConveyorAny0"));
	mConnection0->SetupAttachment(RootComponent);
	mConnection1 = CreateDefaultSubobject<UQPFactoryConnectionComponent>(TEXT("ConveyorAny1"));
	mConnection1->mDirection = EFactoryConnectionDirection::FCD_OUTPUT;
	mConnection1->SetupAttachment(RootComponent);
}
