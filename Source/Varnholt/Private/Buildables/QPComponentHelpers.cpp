#include "Buildables/QPComponentHelpers.h"

#include "Components/StaticMeshComponent.h"
#include "Engine/BlueprintGeneratedClass.h"
#include "Engine/SCS_Node.h"
#include "Engine/SimpleConstructionScript.h"
#include "GameFramework/Actor.h"
#include "Holograms/QPHologram.h"
#include "ProxmeshInterface.h"
#include "VarnholtLog.h"

namespace
{
	/** Data of one call of DuplicateComponents. Maps the names of components to their copies. */
	class FDuplication
	{
	public:
		FDuplication(const AActor& defaults, USceneComponent& defaultRoot, const FQPComponentDuplicator& duplicator)
			: Defaults(defaults), DefaultRoot(defaultRoot), Duplicator(duplicator)
		{
		}

		/** Copies the components that constructors create. */
		void SetupNativeComponents(FName rootSocketName)
		{
			USceneComponent* const root = Defaults.GetRootComponent();
			if (!root || root->IsEditorOnly())
			{
				return;
			}
			USceneComponent* const newRoot = Duplicator.Execute(&DefaultRoot, root, root->GetFName(), rootSocketName);
			Counterparts.Add(root->GetFName(), newRoot ? newRoot : &DefaultRoot);

			TArray<USceneComponent*> waiting;
			Defaults.ForEachComponent<USceneComponent>(false,
				[root, &waiting](USceneComponent* component)
				{
					if (component != root && (!component->GetAttachParent() || component->GetAttachParent() == root))
					{
						waiting.Add(component);
					}
				});
			for (int32 index = 0; index < waiting.Num(); ++index)
			{
				USceneComponent* const component = waiting[index];
				const USceneComponent* const parent = component->GetAttachParent();
				if (Setup(component, component->GetFName(), parent ? parent->GetFName() : root->GetFName(),
						parent ? component->GetAttachSocketName() : NAME_None, TEXT("native")))
				{
					waiting.Append(component->GetAttachChildren());
				}
			}
		}

		/** Copies the components that Blueprint classes add. Parent classes come first, because components can be attached to theirs. */
		void SetupScriptedComponents(const UClass* actorClass)
		{
			TArray<const UBlueprintGeneratedClass*> hierarchy;
			if (!UBlueprintGeneratedClass::GetGeneratedClassesHierarchy(actorClass, hierarchy))
			{
				UE_LOG(
					LogHologram, Warning, TEXT("SetupComponents, the class '%s' has compiler errors."), *actorClass->GetName());
				return;
			}
			for (int32 index = hierarchy.Num() - 1; index >= 0; --index)
			{
				if (const USimpleConstructionScript* const script = hierarchy[index]->SimpleConstructionScript)
				{
					for (const TObjectPtr<USCS_Node>& node : script->GetRootNodes())
					{
						SetupNode(*node, nullptr, *hierarchy[0]);
					}
				}
			}
		}

	private:
		void SetupNode(const USCS_Node& node, const USCS_Node* parent, const UBlueprintGeneratedClass& actorClass)
		{
			USceneComponent* const component = Cast<USceneComponent>(node.GetActualComponentTemplate(&actorClass));
			if (!component)
			{
				return;
			}
			FName parentName = parent ? parent->GetVariableName() : node.ParentComponentOrVariableName;
			if (parentName.IsNone() && Defaults.GetRootComponent())
			{
				parentName = Defaults.GetRootComponent()->GetFName();
			}
			if (Setup(component, node.GetVariableName(), parentName, node.AttachToName, TEXT("blueprint")))
			{
				for (const TObjectPtr<USCS_Node>& child : node.GetChildNodes())
				{
					SetupNode(*child, &node, actorClass);
				}
			}
		}

		bool Setup(USceneComponent* component, FName name, FName parentName, FName socketName, const TCHAR* origin)
		{
			USceneComponent* const* const parent = Counterparts.Find(parentName);
			if (!parent)
			{
				UE_LOG(LogHologram, Verbose,
					TEXT("SetupComponents, skipped %s component '%s' cause no attach parent named '%s' could be found."), origin,
					*name.ToString(), *parentName.ToString());
				return false;
			}
			USceneComponent* const counterpart = Duplicator.Execute(*parent, component, name, socketName);
			UE_LOG(LogHologram, Verbose,
				TEXT("SetupComponents, Setup %s component '%s' with attach parent '%s', new component is '%s'."), origin,
				*name.ToString(), *parentName.ToString(), counterpart ? *counterpart->GetName() : TEXT("nullpeter"));
			if (counterpart)
			{
				Counterparts.Add(name, counterpart);
			}
			return counterpart != nullptr;
		}

		const AActor& Defaults;
		USceneComponent& DefaultRoot;
		const FQPComponentDuplicator& Duplicator;
		TMap<FName, USceneComponent*> Counterparts;
	};

	UStaticMeshComponent* CreateInstanceMesh(USceneComponent* parent, const FInstanceData& instance)
	{
		UStaticMeshComponent* const mesh = NewObject<UStaticMeshComponent>(parent);
		mesh->SetStaticMesh(instance.Mesh);
		for (int32 slot = 0; slot < instance.OverrideMaterials.Num(); ++slot)
		{
			mesh->SetMaterial(slot, instance.OverrideMaterials[slot]);
		}
		mesh->SetRelativeTransform(instance.RelativeTransform);
		mesh->SetupAttachment(parent);
		AQPHologram::SetupPreviewMesh(mesh);
		mesh->RegisterComponent();
		return mesh;
	}
}

void QPComponentHelpers::DuplicateComponents(TSubclassOf<AActor> actorClass, USceneComponent* defaultRoot,
	const FQPComponentDuplicator& duplicator, TArray<UStaticMeshComponent*>* out_instanceMeshes, FName rootSocketName)
{
	if (!actorClass)
	{
		UE_LOG(LogHologram, Warning, TEXT("DuplicateComponents failed because no actor class provided."));
		return;
	}
	if (!defaultRoot)
	{
		UE_LOG(LogHologram, Warning, TEXT("DuplicateComponents failed because no defaultRoot provided."));
		return;
	}
	if (!duplicator.IsBound())
	{
		UE_LOG(LogHologram, Warning, TEXT("DuplicateComponents failed because the duplicator was not bound correctly."));
		return;
	}
	AActor* const defaults = actorClass.GetDefaultObject();
	FDuplication duplication(*defaults, *defaultRoot, duplicator);
	duplication.SetupNativeComponents(rootSocketName);
	duplication.SetupScriptedComponents(actorClass);

	if (defaults->Implements<UProxmeshInterface>() && IProxmeshInterface::Execute_DoesContainLightweightInstances(defaults))
	{
		for (const FInstanceData& instance : IProxmeshInterface::Execute_GetActorLightweightInstanceData(defaults))
		{
			UStaticMeshComponent* const mesh = CreateInstanceMesh(defaultRoot, instance);
			if (out_instanceMeshes)
			{
				out_instanceMeshes->Add(mesh);
			}
		}
	}
}
