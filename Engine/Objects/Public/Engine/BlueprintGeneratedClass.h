#pragma once

#include "UObject/Class.h"
#include "UObject/ObjectPtr.h"
#include "BlueprintGeneratedClass.generated.h"

class UActorComponent;
class USimpleConstructionScript;

/**
 * Class that content declares: a parent with other default values, bodies for events, and additional components.
 *
 * It has no C++ type of its own. Created by FContentLoader. Constant as soon as its default object exists.
 */
UCLASS()
class ENGINE_API UBlueprintGeneratedClass : public UClass
{
	GENERATED_BODY()
public:
	/** Components that this class adds to those of its parent. Null if it adds none. */
	UPROPERTY()
	TObjectPtr<USimpleConstructionScript> SimpleConstructionScript;

	/**
	 * Returns the content classes among `type` and its parents, the most derived first. The result is false if one of them was
	 * declared with errors.
	 */
	static bool GetGeneratedClassesHierarchy(const UClass* type, TArray<const UBlueprintGeneratedClass*>& outHierarchy);

	/** Returns the changed values of a component that a parent adds, or null if this class does not change them. */
	UActorComponent* FindChangedTemplate(FName variableName) const;

	/** True if parts of the declaration were invalid. Also set by tests. */
	bool bHasErrors = false;

private:
	friend class FContentLoader;
	friend class FObjectFactory;

	/** Changed templates of inherited components. Each has the name of the template that it replaces. */
	UPROPERTY()
	TArray<TObjectPtr<UObject>> ChangedTemplates;

	/** Sets the declared values in the default object, which already has those of the parent. */
	void ApplyOwnDefaults(UObject* defaults);
	/** Declaration that has to be applied when the default object is created. Null afterwards. */
	const struct FContentDeclaration* Declaration = nullptr;
};
