#include "Environment/QPDecorationTemplate.h"

#include "Buildables/QPLadderComponent.h"
#include "Decor/QPTriggerBoxTemplate.h"
#include "Engine/BlueprintGeneratedClass.h"
#include "Engine/SCS_Node.h"
#include "Engine/SimpleConstructionScript.h"
#include "FactoryTick/QPPoolableProxyComponentBase.h"

AQPDecorationTemplate::AQPDecorationTemplate()
{
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("Root"));
}

TArray<UQPPoolableProxyComponentBase*> AQPDecorationTemplate::GetPoolAbleComponentsFromSubclass(const UClass* inClass)
{
	return GetComponentTemplates<UQPPoolableProxyComponentBase>(inClass);
}

TArray<USceneComponent*> AQPDecorationTemplate::GetSignificantComponentsFromSubclass(const UClass* inClass)
{
	TArray<USceneComponent*> components;
	components.Append(GetComponentTemplates<UQPLadderComponent>(inClass));
	components.Append(GetComponentTemplates<UQPTriggerBoxTemplate>(inClass));
	return components;
}

void AQPDecorationTemplate::ForEachComponentTemplate(const UClass* inClass, TFunctionRef<void(UActorComponent*)> function)
{
	const UBlueprintGeneratedClass* const type = IsValid(inClass) ? Cast<UBlueprintGeneratedClass>(inClass) : nullptr;
	if (!type || !type->SimpleConstructionScript)
	{
		return;
	}
	for (const USCS_Node* const node : type->SimpleConstructionScript->GetAllNodes())
	{
		if (!node->IsEditorOnly())
		{
			function(node->GetActualComponentTemplate(type));
		}
	}
}
