#pragma once

#include "GameplayTagContainer.h"
#include "MVVMViewModelBase.h"
#include "GameplayTagContainerViewModel.generated.h"

/** Tags that tell widgets what a platform or a user can do. */
UCLASS()
class NETLACE_API UGameplayTagContainerViewModel : public UMVVMViewModelBase
{
	GENERATED_BODY()

public:
	void SetTags(const FGameplayTagContainer& tags) { UE_MVVM_SET_PROPERTY_VALUE(Tags, tags); }
	bool HasAllExact(const FGameplayTagContainer& tags) const { return Tags.HasAllExact(tags); }

private:
	UPROPERTY(FieldNotify)
	FGameplayTagContainer Tags;
};
