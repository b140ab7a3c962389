#pragma once

#include "GameplayTagContainer.h"

/** A gameplay tag that C++ code declares as a global object. The tag is added when the library with that object is loaded. */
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
