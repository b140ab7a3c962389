#pragma once

#include "UObject/Class.h"
#include "UObject/ObjectPtr.h"
#include "BlueprintGeneratedClass.generated.h"

class UActorComponent;
class USimpleConstructionScript;

/**
 * A class that content declares: a parent with other default values, events with bodies, and added components.
 *
 * It has no type in C++ of its own. Made by FContentLoader; constant once its default object exists.
 */
UCLASS()
class ENGINE_API UBlueprintGeneratedClass : public UClass
{
	GENERATED_BODY()
public:
	/** The components that this class adds to those of its parent; null when it adds none. */
	UPROPERTY()
	TObjectPtr<USimpleConstructionScript> SimpleConstructionScript;

	/**
	 * The script-generated classes from the given one upwards, the most derived first. False when content declared one of them
	 * with errors.
	 */
	static bool GetGeneratedClassesHierarchy(const UClass* type, TArray<const UBlueprintGeneratedClass*>& outHierarchy);

	/** What this class changed about a component that a parent adds, or null. */
	UActorComponent* FindChangedTemplate(FName variableName) const;

	/** Set when parts of the declaration made no sense. Tests set it, too. */
	bool bHasErrors = false;

private:
	friend class FContentLoader;
	friend class FObjectFactory;

	/** Named like the templates that they stand for. */
	UPROPERTY()
	TArray<TObjectPtr<UObject>> ChangedTemplates;

	/** Puts the declared values into the default object, which has those of the parent. */
	void ApplyOwnDefaults(UObject* defaults);
	/** What is left to do once the default object is made. */
	const struct FContentDeclaration* Declaration = nullptr;
};
