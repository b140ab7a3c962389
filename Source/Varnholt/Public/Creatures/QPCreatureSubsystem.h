#pragma once

#include "Framework/QPSubsystem.h"
#include "QPCreatureSubsystem.generated.h"

/** What becomes of creatures that shall not be there any more. */
UENUM(BlueprintType)
enum class ECreatureReplaceAction : uint8
{
	NOTHING = 0,
	KILL = 1,
	DESTROY = 2
};

/** Knows where creatures live and when they come back. */
UCLASS()
class VARNHOLT_API AQPCreatureSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	static AQPCreatureSubsystem* Get(const UWorld* world);

	/** Server: whether those with too many legs stay away, and what becomes of those that are there. */
	void SetArachnidCreaturesDisabled(bool disabled, ECreatureReplaceAction action);
	bool AreArachnidCreaturesDisabled() const { return mAreArachnidCreaturesDisabled; }

private:
	bool mAreArachnidCreaturesDisabled = false;
};
