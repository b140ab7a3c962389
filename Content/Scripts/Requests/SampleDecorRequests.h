#pragma once

#include "Decor/QPBuildableLightSource.h"
#include "SampleThingRequests.h"
#include "SampleDecorRequests.generated.h"

class AQPBuildablePipeHyperJunction;

/** How the opened lamp shines, or all lamps behind the opened panel; what stands on the exits of a tube fork; and colours with names. */
UCLASS()
class SAMPLESCRIPTS_API USampleDecorRequests : public USampleThingRequests
{
	GENERATED_BODY()
public:
	UFUNCTION(Server, Reliable)
	void Server_SetLightOn(bool isOn);
	UFUNCTION(Server, Reliable)
	void Server_SetLight(const FLightSourceControlData& data);
	/** One of the colours that all lamps of the world share. */
	UFUNCTION(Server, Reliable)
	void Server_SetLightColor(int32 slot, const FLinearColor& color);
	/** Counted as the fork lists them. Travellers who choose none take the usual one. */
	UFUNCTION(Server, Reliable)
	void Server_SetExit(AQPBuildablePipeHyperJunction* fork, int32 exit, const FString& name, bool isUsual);
	/** One that players have named. Not by its place in the list: others may name and forget some at the same moment. */
	UFUNCTION(Server, Reliable)
	void Server_ForgetColor(const FString& name);
};
