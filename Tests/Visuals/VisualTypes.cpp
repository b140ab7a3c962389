#include "VisualTypes.h"

#include "Components/SkeletalMeshComponent.h"
#include "Engine/InstancedStaticMesh.h"
#include "LevelSequencePlayer.h"
#include "PrimitiveSceneProxy.h"

TArray<FString>& GetVisualEvents()
{
	static TArray<FString> events;
	return events;
}

int32 USeenComponent::NumProxies = 0;

FPrimitiveSceneProxy* USeenComponent::CreateSceneProxy()
{
	struct FCountedProxy : FPrimitiveSceneProxy
	{
		explicit FCountedProxy(const UPrimitiveComponent* component) : FPrimitiveSceneProxy(component) { ++NumProxies; }
		~FCountedProxy() override { --NumProxies; }
	};
	return new FCountedProxy(this);
}

FPrimitiveSceneProxy* UWrittenInstances::CreateSceneProxy()
{
	return new FInstancedStaticMeshSceneProxy(this);
}

void UFatalNotify::Notify(USkeletalMeshComponent* mesh, UAnimSequenceBase*)
{
	mesh->GetOwner()->Destroy();
}

void UNamedNotify::Notify(USkeletalMeshComponent*, UAnimSequenceBase*)
{
	GetVisualEvents().Add(GetName());
}

void UEventNotify::Notify(
	USkeletalMeshComponent* mesh, UAnimSequenceBase* animation, const FAnimNotifyEventReference& eventReference)
{
	Super::Notify(mesh, animation, eventReference);
	GetVisualEvents().Add(FString::Printf(TEXT("At %.1f"), eventReference.GetNotify()->GetTriggerTime()));
}

void UNamedNotifyState::NotifyBegin(USkeletalMeshComponent*, UAnimSequenceBase*, float, const FAnimNotifyEventReference&)
{
	GetVisualEvents().Add(GetName() + TEXT("+"));
}

void UNamedNotifyState::NotifyEnd(USkeletalMeshComponent*, UAnimSequenceBase*, const FAnimNotifyEventReference&)
{
	GetVisualEvents().Add(GetName() + TEXT("-"));
}

void ASceneActor::StopScene()
{
	GetVisualEvents().Add(TEXT("Stop"));
	Player->Stop();
}
