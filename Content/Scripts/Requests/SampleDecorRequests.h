#pragma once

#include "Decor/QPBuildableLightSource.h"
#include "SampleThingRequests.h"
#include "SampleDecorRequests.generated.h"

class AQPBuildablePipeHyperJunction;
struct FMapMarker;

/** Requests for lamps and light panels, for the exits of tube junctions, for named colors, and for map markers. */
UCLASS()
class SAMPLESCRIPTS_API USampleDecorRequests : public USampleThingRequests
{
	GENERATED_BODY()
public:
	UFUNCTION(Server, Reliable)
	void Server_SetLightOn(bool isOn);
	UFUNCTION(Server, Reliable)
	void Server_SetBrightness(float brightness);
	UFUNCTION(Server, Reliable)
	void Server_SetOnlyAtNight(bool isOnlyAtNight);
	/** Chooses one of the colors that all lamps of the world share. */
	UFUNCTION(Server, Reliable)
	void Server_SetColorSlot(int32 slot);
	/** Changes the chosen color for all lamps that use it. */
	UFUNCTION(Server, Reliable)
	void Server_MixColor(const FLinearColor& color);
	/** Renames an exit. `exit` is its index in the junction's list. */
	UFUNCTION(Server, Reliable)
	void Server_NameExit(AQPBuildablePipeHyperJunction* fork, int32 exit, const FString& name);
	/** Makes an exit the default for travelers who choose none. */
	UFUNCTION(Server, Reliable)
	void Server_SetUsualExit(AQPBuildablePipeHyperJunction* fork, int32 exit);
	/** Removes a color that players have named. Takes the name, because indices may change when other players edit the list. */
	UFUNCTION(Server, Reliable)
	void Server_ForgetColor(const FString& name);

	// Change one value of the map marker at this location. Ignored if another player has removed the marker in the meantime.

	UFUNCTION(Server, Reliable)
	void Server_NameMarker(const FVector& location, const FString& name);
	UFUNCTION(Server, Reliable)
	void Server_SetMarkerIcon(const FVector& location, int32 icon);

private:
	/** Returns the settings of the opened lamp or light panel. */
	FLightSourceControlData GetLight() const;
	/** Changes the opened lamp, or the opened light panel and all its lamps. */
	void SetLight(const FLightSourceControlData& data);
	template <typename T>
	void ChangeMarker(const FVector& location, T FMapMarker::*member, const T& value);
};
