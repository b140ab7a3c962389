#include "Buildables/QPAttachmentPointComponent.h"
#include "Buildables/QPBuildable.h"
#include "Engine/BlueprintGeneratedClass.h"
#include "Engine/SCS_Node.h"
#include "Engine/SimpleConstructionScript.h"
#include "Environment/QPDecorationTemplate.h"
#include "Holograms/QPHologram.h"

static bool IsUsedBy(const UQPAttachmentPointComponent* component, const AActor* owner)
{
	switch (component->GetAttachmentPointUsage())
	{
	case EAttachmentPointUsage::EAPU_Default:
		return true;
	case EAttachmentPointUsage::EAPU_BuildableOnly:
		return Cast<AQPBuildable>(owner) != nullptr;
	case EAttachmentPointUsage::EAPU_HologramOnly:
		return Cast<AQPHologram>(owner) != nullptr;
	}
	return false;
}

/** Adds the components that Blueprint classes define, because the class defaults do not contain them. */
static void AddComponentTemplates(const UClass* type, TArray<UQPAttachmentPointComponent*>& out_components)
{
	TArray<const UBlueprintGeneratedClass*> hierarchy;
	UBlueprintGeneratedClass::GetGeneratedClassesHierarchy(type, hierarchy);
	for (const UBlueprintGeneratedClass* const ancestor : hierarchy)
	{
		if (!ancestor->SimpleConstructionScript)
		{
			continue;
		}
		for (const USCS_Node* const node : ancestor->SimpleConstructionScript->GetAllNodes())
		{
			if (auto* const component = Cast<UQPAttachmentPointComponent>(node->GetActualComponentTemplate(hierarchy[0])))
			{
				out_components.Add(component);
			}
		}
	}
}

void AQPBuildable::CreateAttachmentPointsFromComponents(TArray<FQPAttachmentPoint>& out_points, AActor* owner) const
{
	TArray<UQPAttachmentPointComponent*> components =
		AQPDecorationTemplate::GetComponentTemplates<UQPAttachmentPointComponent>(mDecoratorClass);
	ForEachComponent<UQPAttachmentPointComponent>(
		false, [&components](UQPAttachmentPointComponent* component) { components.AddUnique(component); });
	if (HasAnyFlags(RF_ClassDefaultObject))
	{
		AddComponentTemplates(GetClass(), components);
	}
	out_points.Empty(components.Num());
	for (const UQPAttachmentPointComponent* const component : components)
	{
		if (IsUsedBy(component, owner))
		{
			out_points.Add(component->CreateAttachmentPoint(owner));
		}
	}
}

void AQPBuildable::GetAttachmentPoints(TArray<const FQPAttachmentPoint*>& out_points) const
{
	for (const FQPAttachmentPoint& point : mAttachmentPoints)
	{
		out_points.Add(&point);
	}
}
