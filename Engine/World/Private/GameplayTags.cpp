#include "EngineLogs.h"
#include "GameplayTagsManager.h"
#include "NativeGameplayTags.h"
#include "UObject/ObjectGlobals.h"

const FGameplayTag FGameplayTag::EmptyTag;
const FGameplayTagContainer FGameplayTagContainer::EmptyContainer;

FGameplayTag FGameplayTag::RequestGameplayTag(FName name, bool errorIfNotFound)
{
	return UGameplayTagsManager::Get().RequestGameplayTag(name, errorIfNotFound);
}

FString FGameplayTag::ToString() const
{
	return TagName.ToString();
}

bool FGameplayTag::MatchesTag(const FGameplayTag& other) const
{
	if (TagName == other.TagName)
	{
		return IsValid();
	}
	return IsValid() && other.IsValid() && ToString().StartsWith(other.ToString() + '.');
}

void FGameplayTagContainer::AddTag(const FGameplayTag& tag)
{
	if (tag.IsValid())
	{
		GameplayTags.AddUnique(tag);
	}
}

bool FGameplayTagContainer::HasTag(const FGameplayTag& tag) const
{
	return GameplayTags.ContainsByPredicate([&tag](const FGameplayTag& own) { return own.MatchesTag(tag); });
}

bool FGameplayTagContainer::HasAll(const FGameplayTagContainer& other) const
{
	return !other.GameplayTags.ContainsByPredicate([this](const FGameplayTag& tag) { return !HasTag(tag); });
}

bool FGameplayTagContainer::HasAllExact(const FGameplayTagContainer& other) const
{
	return !other.GameplayTags.ContainsByPredicate([this](const FGameplayTag& tag) { return !HasTagExact(tag); });
}

FString FGameplayTagContainer::ToString() const
{
	return FString::JoinBy(GameplayTags, TEXT(", "), [](const FGameplayTag& tag) { return tag.ToString(); });
}

bool FGameplayTagContainer::operator==(const FGameplayTagContainer& other) const
{
	return Num() == other.Num() && HasAllExact(other);
}

namespace
{
	/** Native tags of all loaded libraries, in the order in which they were defined. */
	TArray<FNativeGameplayTag*>& GetNativeTags()
	{
		static TArray<FNativeGameplayTag*>* const tags = new TArray<FNativeGameplayTag*>;
		return *tags;
	}

	UGameplayTagsManager* Manager;
}

FNativeGameplayTag::FNativeGameplayTag(FName, FName, FName tagName, const FString& comment) : Comment(comment)
{
	Tag.TagName = tagName;
	GetNativeTags().Add(this);
	if (Manager)
	{
		Manager->AddNativeGameplayTag(tagName, Comment);
	}
}

FNativeGameplayTag::~FNativeGameplayTag()
{
	GetNativeTags().Remove(this);
}

UGameplayTagsManager& UGameplayTagsManager::Get()
{
	if (!Manager)
	{
		Manager = NewObject<UGameplayTagsManager>();
		Manager->AddToRoot();
		for (const FNativeGameplayTag* const native : GetNativeTags())
		{
			Manager->AddNativeGameplayTag(native->Tag.TagName, native->Comment);
		}
	}
	return *Manager;
}

FGameplayTag UGameplayTagsManager::AddNativeGameplayTag(FName name, const FString& comment)
{
	FGameplayTag tag;
	tag.TagName = name;
	if (!name.IsNone())
	{
		FString& known = Tags.FindOrAdd(name);
		known = known.IsEmpty() ? comment : known;
	}
	return tag;
}

FGameplayTag UGameplayTagsManager::RequestGameplayTag(FName name, bool errorIfNotFound) const
{
	FGameplayTag tag;
	if (Tags.Contains(name))
	{
		tag.TagName = name;
	}
	else
	{
		UE_CLOG(errorIfNotFound, LogGameplayTags, Error, TEXT("There is no gameplay tag %s"), *name.ToString());
	}
	return tag;
}

void UGameplayTagsManager::RequestAllGameplayTags(FGameplayTagContainer& outTags) const
{
	for (const auto& known : Tags)
	{
		FGameplayTag tag;
		tag.TagName = known.Key;
		outTags.AddTag(tag);
	}
}

FString UGameplayTagsManager::GetComment(const FGameplayTag& tag) const
{
	return Tags.FindRef(tag.GetTagName());
}
