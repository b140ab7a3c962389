#pragma once

#include "Items/QPItemDescriptor.h"
#include "QPSplitterRuleDescriptors.generated.h"

// What a smart splitter's output lets through, beside single kinds of items. Chosen from the same list as these, so they stand in
// as items that nobody can hold.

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

/** Items that no output names. */
UCLASS()
class VARNHOLT_API UQPAnyUndefinedDescriptor : public UQPItemDescriptor
{
	GENERATED_BODY()
public:
	UQPAnyUndefinedDescriptor();

protected:
	bool Internal_CanItemBePickedup() const override { return false; }
};

/** Items for which the other outputs have no room. */
UCLASS()
class VARNHOLT_API UQPOverflowDescriptor : public UQPItemDescriptor
{
	GENERATED_BODY()
public:
	UQPOverflowDescriptor();

protected:
	bool Internal_CanItemBePickedup() const override { return false; }
};

/** No item. */
UCLASS()
class VARNHOLT_API UQPNoneDescriptor : public UQPItemDescriptor
{
	GENERATED_BODY()
public:
	UQPNoneDescriptor();

protected:
	bool Internal_CanItemBePickedup() const override { return false; }
};
