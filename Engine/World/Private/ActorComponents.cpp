#include "Components/SceneComponent.h"
#include "Engine/BlueprintGeneratedClass.h"
#include "Engine/Level.h"
#include "Engine/SCS_Node.h"
#include "Engine/SimpleConstructionScript.h"
#include "Engine/World.h"
#include "GameFramework/Actor.h"
#include "UObject/ObjectPrefetch.h"
#include "UObject/Property.h"

void AActor::AddOwnedComponent(UActorComponent* component)
{
	// Called only for components that this actor does not own yet. A search for the component would take minutes in previews of large
	// blueprints, which have hundreds of thousands of components.
	OwnedComponents.Add(component);
	++ReplicatedPartsVersion;
}

void AActor::RemoveOwnedComponent(UActorComponent* component)
{
	OwnedComponents.RemoveSingle(component);
	++ReplicatedPartsVersion;
	if (component == RootComponent)
	{
		RootComponent = nullptr;
	}
}

UActorComponent* AActor::FindComponentByClass(const TSubclassOf<UActorComponent> type) const
{
	for (UActorComponent* component : OwnedComponents)
	{
		if (component && type && component->IsA(type))
		{
			return component;
		}
	}
	return nullptr;
}

TArray<UActorComponent*> AActor::GetComponentsByTag(TSubclassOf<UActorComponent> type, FName tag) const
{
	return OwnedComponents.FilterByPredicate([&](const UActorComponent* component)
		{ return component && type && component->IsA(type) && component->ComponentHasTag(tag); });
}

bool AActor::SetRootComponent(USceneComponent* component)
{
	if (component && component->GetOwner() != this)
	{
		return false;
	}
	RootComponent = component;
	return true;
}

void AActor::CreateContentComponents(const FTransform& transform)
{
	// Ignores the return value, because classes with errors still have the components that could be read.
	TArray<const UBlueprintGeneratedClass*> classes;
	UBlueprintGeneratedClass::GetGeneratedClassesHierarchy(GetClass(), classes);
	if (classes.IsEmpty())
	{
		return;
	}
	bRunningUserConstructionScript = true;
	TArray<UActorComponent*, TInlineAllocator<16>> made;
	for (int32 index = classes.Num() - 1; index >= 0; --index)
	{
		if (const USimpleConstructionScript* const script = classes[index]->SimpleConstructionScript)
		{
			for (const USCS_Node* const node : script->GetAllNodes())
			{
				PrefetchObject(this, node->GetVariableName());
			}
			for (const USCS_Node* const node : script->GetAllNodes())
			{
				made.Add(CreateContentComponent(*node, *classes[index], *classes[0], transform));
			}
		}
	}
	const bool isInWorld = GetLevel()->bIsVisible;
	for (UActorComponent* const component : made)
	{
		if (component && component->bAutoRegister && isInWorld)
		{
			component->RegisterComponent();
		}
	}
	bRunningUserConstructionScript = false;
}

UActorComponent* AActor::CreateContentComponent(const USCS_Node& node, const UBlueprintGeneratedClass& declaring,
	const UBlueprintGeneratedClass& actual, const FTransform& transform)
{
	UActorComponent* const source = node.GetActualComponentTemplate(&actual);
	if (!source)
	{
		return nullptr;
	}
	UActorComponent* const component =
		NewObject<UActorComponent>(this, source->GetClass(), node.GetVariableName(), RF_NoFlags, source);
	component->CreationMethod = EComponentCreationMethod::SimpleConstructionScript;
	component->OnComponentCreated();
	const FObjectProperty* const member = node.GetNativeMember();
	if (member && component->IsA(member->PropertyClass))
	{
		member->SetObjectPropertyValue_InContainer(this, component);
	}

	USceneComponent* const scene = Cast<USceneComponent>(component);
	if (scene && !RootComponent)
	{
		RootComponent = scene;
		// Multiplies the spawn scale by the scale of the component's template, unless the caller chose OverrideRootScale.
		const FVector ownScale =
			SpawnScaleMethod != ESpawnActorScaleMethod::OverrideRootScale ? scene->GetRelativeScale3D() : FVector::OneVector;
		scene->SetWorldTransform(FTransform(transform.GetRotation(), transform.GetLocation(), transform.GetScale3D() * ownScale));
	}
	else if (scene)
	{
		scene->SetupAttachment(FindContentParent(node, *declaring.SimpleConstructionScript), node.AttachToName);
	}
	return component;
}

USceneComponent* AActor::FindContentParent(const USCS_Node& node, const USimpleConstructionScript& script) const
{
	FName name = node.ParentComponentOrVariableName;
	for (const USCS_Node* const other : script.GetAllNodes())
	{
		if (other->GetChildNodes().Contains(&node))
		{
			name = other->GetVariableName();
		}
	}
	for (UActorComponent* const component : OwnedComponents)
	{
		if (component && component->GetFName() == name && component->IsA<USceneComponent>())
		{
			return static_cast<USceneComponent*>(component);
		}
	}
	return RootComponent;
}

// Life cycle of the components. The loops start again if RegisterComponent or BeginPlay adds or removes components.

void AActor::RegisterAllComponents()
{
	PreRegisterAllComponents();
	for (int32 index = 0; index < OwnedComponents.Num();)
	{
		UActorComponent* const component = OwnedComponents[index];
		if (component && component->bAutoRegister && !component->IsRegistered())
		{
			component->RegisterComponent();
		}
		index = OwnedComponents.IsValidIndex(index) && OwnedComponents[index] == component ? index + 1 : 0;
	}
	PostRegisterAllComponents();
}

void AActor::UnregisterAllComponents(bool)
{
	const TArray<UActorComponent*, TInlineAllocator<16>> components(OwnedComponents);
	for (UActorComponent* const component : components)
	{
		if (component)
		{
			component->UnregisterComponent();
		}
	}
	PostUnregisterAllComponents();
}

void AActor::InitializeComponents()
{
	const TArray<UActorComponent*, TInlineAllocator<16>> components(OwnedComponents);
	for (UActorComponent* const component : components)
	{
		if (component && component->IsRegistered() && component->bWantsInitializeComponent && !component->HasBeenInitialized())
		{
			component->InitializeComponent();
		}
	}
}

void AActor::BeginPlayOfComponents()
{
	for (int32 index = 0; index < OwnedComponents.Num();)
	{
		UActorComponent* const component = OwnedComponents[index];
		if (component && component->IsRegistered() && !component->HasBegunPlay())
		{
			component->RegisterComponentTickFunctions(true);
			component->BeginPlay();
		}
		index = OwnedComponents.IsValidIndex(index) && OwnedComponents[index] == component ? index + 1 : 0;
	}
}

void AActor::EndPlayOfComponents(const EEndPlayReason::Type reason)
{
	const TArray<UActorComponent*, TInlineAllocator<16>> components(OwnedComponents);
	for (UActorComponent* const component : components)
	{
		if (component && component->HasBegunPlay())
		{
			component->EndPlay(reason);
		}
	}
}

void AActor::DestroyComponents()
{
	const TArray<UActorComponent*, TInlineAllocator<16>> components(OwnedComponents);
	for (UActorComponent* const component : components)
	{
		if (component && !component->IsBeingDestroyed())
		{
			if (component->HasBeenInitialized())
			{
				component->UninitializeComponent();
			}
			component->OnComponentDestroyed(true);
			component->MarkAsGarbage();
		}
	}
}
