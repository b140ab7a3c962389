#pragma once

#include "GameplayTagContainer.h"

/** A tag that is defined in code. Defined as a global object, which adds the tag when its library is loaded. */
class ENGINE_API FNativeGameplayTag
{
public:
	FNativeGameplayTag(FName plugin, FName module, FName tagName, const FString& comment);
	~FNativeGameplayTag();
	FNativeGameplayTag(const FNativeGameplayTag&) = delete;
	FNativeGameplayTag& operator=(const FNativeGameplayTag&) = delete;

	FGameplayTag GetTag() const { return Tag; }
	operator FGameplayTag() const { return Tag; }

private:
	friend class UGameplayTagsManager;

	FGameplayTag Tag;
	FString Comment;
};
