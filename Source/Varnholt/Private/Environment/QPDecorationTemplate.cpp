#include "Environment/QPDecorationTemplate.h"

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
