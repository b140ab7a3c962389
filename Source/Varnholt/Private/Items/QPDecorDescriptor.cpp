#include "Items/QPDecorDescriptor.h"

#include "Common/QPClassDefaults.h"
#include "Decor/QPBuildableDecor.h"
#include "Engine/StaticMesh.h"

UQPDecorDescriptor::UQPDecorDescriptor()
{
	mBuildableClass = AQPBuildableDecor::StaticClass();
}

UStaticMesh* UQPDecorDescriptor::GetDecorMesh(TSubclassOf<UQPDecorDescriptor> inClass)
{
	const UQPDecorDescriptor* const decor = FindClassDefaultsOrWarn(inClass, TEXT("QPDecorDescriptor::GetDecorMesh"));
	return decor ? decor->mDecorMesh.Get() : nullptr;
}
