#pragma once

#include "UObject/Interface.h"
#include "QPConstructionMessageInterface.generated.h"

class FArchive;
struct FNetConstructionID;

UINTERFACE(meta = (CannotImplementInterfaceInBlueprint))
class VARNHOLT_API UQPConstructionMessageInterface : public UInterface
{
	GENERATED_BODY()
};

/** Interface of objects that send data to the server when a player on a client builds. */
class VARNHOLT_API IQPConstructionMessageInterface
{
	GENERATED_BODY()
public:
	virtual ~IQPConstructionMessageInterface() = default;

	/** Called before the message is written. Updates the members that the message carries. */
	virtual void PreConstructMessageSerialization() {}
	/** Writes the message to the archive, or reads it if the archive is loading. */
	virtual void SerializeConstructMessage(FArchive& ar, const FNetConstructionID& constructionID) = 0;
	/** Called after the message was read into the members. Updates everything that depends on them. */
	virtual void PostConstructMessageDeserialization() {}
};
