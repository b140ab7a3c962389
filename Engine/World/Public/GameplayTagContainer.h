#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectMacros.h"
#include "GameplayTagContainer.generated.h"

/** A hierarchical name: "Input.Equipment.Cycle" is a child of "Input.Equipment". The tag None is invalid and matches nothing. */
USTRUCT()
struct ENGINE_API FGameplayTag
{
	GENERATED_BODY()

	static const FGameplayTag EmptyTag;

	/** Returns the tag with this name, or the empty tag if the name is unknown. With errorIfNotFound, unknown names are logged. */
	static FGameplayTag RequestGameplayTag(FName name, bool errorIfNotFound = true);

	bool IsValid() const { return !TagName.IsNone(); }
	FName GetTagName() const { return TagName; }
	FString ToString() const;
	/** Returns true if this tag is equal to `other` or a child of it. */
	bool MatchesTag(const FGameplayTag& other) const;

	bool operator==(const FGameplayTag& other) const { return TagName == other.TagName; }
	friend uint32 GetTypeHash(const FGameplayTag& tag) { return GetTypeHash(tag.TagName); }

protected:
	friend class FNativeGameplayTag;
	friend class UGameplayTagsManager;

	UPROPERTY(SaveGame)
	FName TagName;
};

USTRUCT()
struct ENGINE_API FGameplayTagContainer
{
	GENERATED_BODY()

	static const FGameplayTagContainer EmptyContainer;

	FGameplayTagContainer() = default;
	explicit FGameplayTagContainer(const FGameplayTag& tag) { AddTag(tag); }

	void AddTag(const FGameplayTag& tag);
	void Reset() { GameplayTags.Reset(); }

	/** Returns true if the container has the tag or a child of it. */
	bool HasTag(const FGameplayTag& tag) const;
	bool HasTagExact(const FGameplayTag& tag) const { return tag.IsValid() && GameplayTags.Contains(tag); }
	/** HasAll and HasAllExact return true if `other` is empty. */
	bool HasAll(const FGameplayTagContainer& other) const;
	bool HasAllExact(const FGameplayTagContainer& other) const;

	int32 Num() const { return GameplayTags.Num(); }
	bool IsEmpty() const { return GameplayTags.IsEmpty(); }
	bool IsValid() const { return !IsEmpty(); }
	FGameplayTag First() const { return IsEmpty() ? FGameplayTag() : GameplayTags[0]; }
	FString ToString() const;
	auto begin() const { return GameplayTags.begin(); }
	auto end() const { return GameplayTags.end(); }
	bool operator==(const FGameplayTagContainer& other) const;

private:
	UPROPERTY(SaveGame)
	TArray<FGameplayTag> GameplayTags;
};
