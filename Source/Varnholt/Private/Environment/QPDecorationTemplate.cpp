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
	TArray<UQPPoolableProxyComponentBase*> components;
	const UBlueprintGeneratedClass* const type = IsValid(inClass) ? Cast<UBlueprintGeneratedClass>(inClass) : nullptr;
	if (!type || !type->SimpleConstructionScript)
	{
		return components;
	}
	for (const USCS_Node* const node : type->SimpleConstructionScript->GetAllNodes())
	{
		UActorComponent* const component = node->IsEditorOnly() ? nullptr : node->GetActualComponentTemplate(type);
		if (UQPPoolableProxyComponentBase* const proxy = Cast<UQPPoolableProxyComponentBase>(component))
		{
			components.Add(proxy);
		}
	}
	return components;
}
