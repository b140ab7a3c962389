#pragma once

#include "CoreMinimal.h"
#include "GameplayTagContainer.h"
#include "UObject/Object.h"
#include "GameplayTagsManager.generated.h"

/** Knows every tag. Made when first asked for, with the native tags that libraries have named by then. */
UCLASS()
class ENGINE_API UGameplayTagsManager : public UObject
{
	GENERATED_BODY()

public:
	static UGameplayTagsManager& Get();

	/** A tag added twice is one tag. */
	FGameplayTag AddNativeGameplayTag(FName name, const FString& comment = FString());
	/** No further native tags will come. */
	void DoneAddingNativeTags() {}
	FGameplayTag RequestGameplayTag(FName name, bool errorIfNotFound = true) const;
	void RequestAllGameplayTags(FGameplayTagContainer& outTags) const;
	FString GetComment(const FGameplayTag& tag) const;

private:
	TMap<FName, FString> Tags;
};
