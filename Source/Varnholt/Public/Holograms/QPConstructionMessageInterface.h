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

/** What travels from a player's machine to the server when that player builds. */
class VARNHOLT_API IQPConstructionMessageInterface
{
	GENERATED_BODY()
public:
	virtual ~IQPConstructionMessageInterface() = default;

	/** Before it is written: brings everything that the message carries up to date. */
	virtual void PreConstructMessageSerialization() {}
	/** Writes or reads, as the archive says. What is malformed marks the archive as failed. */
	virtual void SerializeConstructMessage(FArchive& ar, const FNetConstructionID& constructionID) = 0;
	/** After it was read: shows what the message carried. */
	virtual void PostConstructMessageDeserialization() {}
};
