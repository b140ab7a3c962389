#include "SampleCamp.h"

#include "Components/SceneComponent.h"

ASampleCamp::ASampleCamp()
{
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("Root"));
	bNetLoadOnClient = false;
}
