#pragma once

#include "GameplayTagContainer.h"

/** A tag that code needs: a global object that names itself while its library loads. */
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

#define UE_DECLARE_GAMEPLAY_TAG_EXTERN(TagName) extern FNativeGameplayTag TagName;
#define UE_DEFINE_GAMEPLAY_TAG(TagName, Tag) FNativeGameplayTag TagName(NAME_None, NAME_None, TEXT(Tag), FString());
#define UE_DEFINE_GAMEPLAY_TAG_COMMENT(TagName, Tag, Comment)                                                                    \
	FNativeGameplayTag TagName(NAME_None, NAME_None, TEXT(Tag), TEXT(Comment));
