#pragma once

#include "UObject/Class.h"
#include "UObject/ObjectPtr.h"
#include "BlueprintGeneratedClass.generated.h"

class UActorComponent;
class USimpleConstructionScript;

/**
 * Class that is declared by content. It changes its parent's default values, implements events, and adds components.
 *
 * Has no C++ type of its own. Created by FContentLoader. Does not change after its default object was created.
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
	 * Finds the UBlueprintGeneratedClasses among `type` and its parents, the most derived class first. Returns false if one of them has
	 * errors.
	 */
	static bool GetGeneratedClassesHierarchy(const UClass* type, TArray<const UBlueprintGeneratedClass*>& outHierarchy);

	/** Returns the template with this class's default values for an inherited component. Null if this class does not change them. */
	UActorComponent* FindChangedTemplate(FName variableName) const;

	/** True if the content file that declares this class has errors in the declaration. */
	bool bHasErrors = false;

private:
	friend class FContentLoader;
	friend class FObjectFactory;

	/** Templates of inherited components whose default values this class changes. Copies of the parent's templates, with the same names. */
	UPROPERTY()
	TArray<TObjectPtr<UObject>> ChangedTemplates;

	/** Sets the default values that this class declares. `defaults` is its default object, which already contains the parent's values. */
	void ApplyOwnDefaults(UObject* defaults);
	/** Declaration with the default values. Null after the default object was created. */
	const struct FContentDeclaration* Declaration = nullptr;
};
