#include "Common/QPUseState.h"

#include "Components/PrimitiveComponent.h"
#include "UObject/Package.h"

void FUseState::SetUseState(TSubclassOf<UQPUseState> newClass)
{
	if (State == newClass)
	{
		return;
	}
	State = newClass;
	const UQPUseState* const defaults = newClass.GetDefaultObject();
	AdditionalData = defaults && defaults->mWantAdditonalData ? NewObject<UQPUseState>(GetTransientPackage(), newClass) : nullptr;
}
