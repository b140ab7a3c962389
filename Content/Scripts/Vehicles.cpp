// Sounds and meshes of vehicles, and what they return when dismantled.

#include "AkAudioEvent.h"
#include "AkGameplayStatics.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Engine/StaticMesh.h"
#include "Inventory/QPInventoryTypes.h"
#include "Railways/QPLocomotive.h"
#include "SampleContent.h"
#include "Vehicles/QPWheeledVehicle.h"

namespace
{
	void Play(AActor* vehicle, const TCHAR* sound)
	{
		UAkGameplayStatics::PostAkEvent(
			LoadObject<UAkAudioEvent>(nullptr, *FString::Printf(TEXT("/Game/Vehicles/%s.%s"), sound, sound)), vehicle);
	}

	const FScriptBodyRegistration TruckHorn(TEXT("Truck.SoundHorn"),
		MakeScriptBody(
			[](AQPWheeledVehicle* self) { Play(self, self->IsHonking() ? TEXT("Sound_Horn") : TEXT("Sound_HornEnds")); }));
	const FScriptBodyRegistration BeginHorn(
		TEXT("Train.BeginHorn"), MakeScriptBody([](AQPLocomotive* self) { Play(self, TEXT("Sound_Horn")); }));
	const FScriptBodyRegistration EndHorn(
		TEXT("Train.EndHorn"), MakeScriptBody([](AQPLocomotive* self) { Play(self, TEXT("Sound_HornEnds")); }));
	const FScriptBodyRegistration ShortHorn(
		TEXT("Train.ShortHorn"), MakeScriptBody([](AQPLocomotive* self) { Play(self, TEXT("Sound_ShortHorn")); }));
	const FScriptBodyRegistration Shape(TEXT("Train.GetShape"),
		MakeScriptBody([](const AQPRailroadVehicle*)
			{ return LoadObject<UStaticMesh>(nullptr, TEXT("/Game/Railways/Mesh_DerailedCar.Mesh_DerailedCar")); }));

	/** The cart was unpacked from a case, so dismantling it returns the case. */
	const FScriptBodyRegistration FoldCart(
		TEXT("Cart.Fold"), MakeScriptBody([](const AQPVehicle*, TArray<FInventoryStack>& returns)
							   { returns.Emplace(1, LoadSample<UQPItemDescriptor>(TEXT("Equipment/Desc_CartCase"))); }));
}
