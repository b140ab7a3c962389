#include "SampleSignpost.h"

#include "Components/SceneComponent.h"

ASampleSignpost::ASampleSignpost()
{
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("Root"));
}
