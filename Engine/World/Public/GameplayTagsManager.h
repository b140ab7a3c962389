#pragma once

#include "CoreMinimal.h"
#include "GameplayTagContainer.h"
#include "UObject/Object.h"
#include "GameplayTagsManager.generated.h"

/** List of all tags. Created on first use, with the native tags of all libraries that are loaded by then. */
UCLASS()
class ENGINE_API UGameplayTagsManager : public UObject
{
	GENERATED_BODY()

public:
	static UGameplayTagsManager& Get();

	/** Does nothing if the tag exists already. */
	FGameplayTag AddNativeGameplayTag(FName name, const FString& comment = FString());
	void DoneAddingNativeTags() {}
	FGameplayTag RequestGameplayTag(FName name, bool errorIfNotFound = true) const;
	void RequestAllGameplayTags(FGameplayTagContainer& outTags) const;
	FString GetComment(const FGameplayTag& tag) const;

private:
	TMap<FName, FString> Tags;
};
