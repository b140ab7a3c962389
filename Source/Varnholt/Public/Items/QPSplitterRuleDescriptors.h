#pragma once

#include "Items/QPItemDescriptor.h"
#include "QPSplitterRuleDescriptors.generated.h"

// Rules for the outputs of smart splitters, besides single items. They are item descriptors, because players choose them from the same
// list. None of them can be picked up.

/** Any item. */
UCLASS()
class VARNHOLT_API UQPWildCardDescriptor : public UQPItemDescriptor
{
	GENERATED_BODY()
public:
	UQPWildCardDescriptor();

protected:
	bool Internal_CanItemBePickedup() const override { return false; }
};

/** Represents all items that have no rule of their own in a splitter. */
UCLASS()
class VARNHOLT_API UQPAnyUndefinedDescriptor : public UQPItemDescriptor
{
	GENERATED_BODY()
public:
	UQPAnyUndefinedDescriptor();

protected:
	bool Internal_CanItemBePickedup() const override { return false; }
};

/** Rule for an output of a smart splitter. The output only receives items for which no other output has room. */
UCLASS()
class VARNHOLT_API UQPOverflowDescriptor : public UQPItemDescriptor
{
	GENERATED_BODY()
public:
	UQPOverflowDescriptor();

protected:
	bool Internal_CanItemBePickedup() const override { return false; }
};

/** Represents "no item". A slot that only accepts this class stays empty. */
UCLASS()
class VARNHOLT_API UQPNoneDescriptor : public UQPItemDescriptor
{
	GENERATED_BODY()
public:
	UQPNoneDescriptor();

protected:
	bool Internal_CanItemBePickedup() const override { return false; }
};
