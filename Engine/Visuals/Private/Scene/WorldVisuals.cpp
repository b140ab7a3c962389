#include "Engine/World.h"
#include "Interfaces/Interface_PostProcessVolume.h"

void UWorld::InsertPostProcessVolume(IInterface_PostProcessVolume* volume)
{
	const float priority = volume->GetProperties().Priority;
	int32 index = 0;
	for (; index < PostProcessVolumes.Num() && PostProcessVolumes[index]->GetProperties().Priority <= priority; ++index)
	{
		if (PostProcessVolumes[index] == volume)
		{
			return;
		}
	}
	PostProcessVolumes.Insert(volume, index);
}

void UWorld::RemovePostProcessVolume(IInterface_PostProcessVolume* volume)
{
	PostProcessVolumes.RemoveSingle(volume);
}
