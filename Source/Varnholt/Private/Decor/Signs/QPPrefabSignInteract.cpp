#include "Decor/Signs/QPPrefabSignInteract.h"

#include "Decor/Signs/QPSignInterface.h"
#include "Decor/Signs/QPSignTypeDescriptor.h"

void UQPPrefabSignInteract::GetAvailablePrefabLayouts(TArray<TSoftClassPtr<UQPSignPrefabWidget>>& out_prefabLayouts) const
{
	if (mInteractObject && mInteractObject->Implements<UQPSignInterface>())
	{
		UQPSignLibrary::GetPrefabLayoutsFromSignDescriptor(
			IQPSignInterface::Execute_GetSignTypeDescriptor(mInteractObject), out_prefabLayouts);
	}
}
