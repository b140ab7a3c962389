#include "AkComponent.h"

#include "AkAudioDevice.h"
#include "AkRtpc.h"

UAkComponent::UAkComponent(const FObjectInitializer& initializer) : Super(initializer) {}

void UAkComponent::SetSwitch(const UAkSwitchValue* value, const FString& group, const FString& state)
{
	if (FAkAudioDevice* const device = FAkAudioDevice::Get())
	{
		FAkRecord record;
		record.Kind = FAkRecord::EKind::Switch;
		record.Name = FName(*group);
		record.State = state.IsEmpty() && value ? value->GetFName() : FName(*state);
		record.Object = this;
		device->Record(record);
	}
}

void UAkComponent::SeekOnEvent(UAkAudioEvent* event, float seconds, bool, uint32 playingId)
{
	if (FAkAudioDevice* const device = FAkAudioDevice::Get())
	{
		device->Seek(event, *this, seconds, playingId);
	}
}

void UAkComponent::SetMultiplePositions(const TArray<FVector>& positions, EAkMultiPositionType type)
{
	TArray<FTransform> transforms;
	for (const FVector& position : positions)
	{
		transforms.Add(FTransform(position));
	}
	SetMultiplePositions(transforms, type);
}

void UAkComponent::SetMultiplePositions(const TArray<FTransform>& positions, EAkMultiPositionType type)
{
	MultiplePositions = positions;
	MultiplePositionsType = type;
}

void UAkComponent::UpdateGameObjectPosition()
{
	SoundLocation = GetComponentLocation();
}

void UAkComponent::OnRegister()
{
	Super::OnRegister();
	UpdateGameObjectPosition();
}

void UAkComponent::OnUpdateTransform(EUpdateTransformFlags flags, ETeleportType teleport)
{
	Super::OnUpdateTransform(flags, teleport);
	UpdateGameObjectPosition();
}
