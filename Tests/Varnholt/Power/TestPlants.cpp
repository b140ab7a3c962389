#include "TestPlants.h"

ATestPlant::ATestPlant()
{
	Connection = CreateDefaultSubobject<UQPPowerConnectionComponent>(TEXT("Connection"));
	Connection->SetupAttachment(RootComponent);
	Power = CreateDefaultSubobject<UQPPowerInfoComponent>(TEXT("Power"));
}

void ATestPlant::BeginPlay()
{
	Super::BeginPlay();
	Connection->SetPowerInfo(Power);
}

ATestPole::ATestPole()
{
	Connection = CreateDefaultSubobject<UQPPowerConnectionComponent>(TEXT("Connection"));
	Connection->SetupAttachment(RootComponent);
}

ATestPowerSwitch::ATestPowerSwitch()
{
	for (int32 side = 0; side < 2; ++side)
	{
		Sides[side] = CreateDefaultSubobject<UQPPowerConnectionComponent>(*FString::Printf(TEXT("Side%i"), side));
		Sides[side]->SetupAttachment(RootComponent);
	}
}
