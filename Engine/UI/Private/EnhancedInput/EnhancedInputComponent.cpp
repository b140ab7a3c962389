#include "EnhancedInputComponent.h"

#include "UObject/Class.h"
#include "UObject/Property.h"
#include "UObject/StructOnScope.h"

FEnhancedInputActionEventBinding& UEnhancedInputComponent::Add(
	const UInputAction* action, ETriggerEvent event, TDelegate<void(const FInputActionInstance&)> handler)
{
	FBinding binding = MakeShared<FEnhancedInputActionEventBinding>();
	binding->Action = action;
	binding->TriggerEvent = event;
	binding->Handler = MoveTemp(handler);
	return *ActionEventBindings[ActionEventBindings.Add(binding)];
}

FEnhancedInputActionEventBinding& UEnhancedInputComponent::BindAction(
	const UInputAction* action, ETriggerEvent event, UObject* object, FName functionName)
{
	return Add(action, event,
		TDelegate<void(const FInputActionInstance&)>::CreateWeakLambda(object,
			[object, functionName](const FInputActionInstance& instance)
			{
				UFunction* const function = object->FindFunction(functionName);
				if (!function)
				{
					return;
				}
				FStructOnScope parameters(function);
				const FStructProperty* const first = CastField<FStructProperty>(function->ChildProperties);
				if (first && first->Struct == FInputActionValue::StaticStruct())
				{
					*first->ContainerPtrToValuePtr<FInputActionValue>(parameters.GetStructMemory()) = instance.GetValue();
				}
				object->ProcessEvent(function, parameters.GetStructMemory());
			}));
}

void UEnhancedInputComponent::ClearBindingsForObject(UObject* owner)
{
	Super::ClearBindingsForObject(owner);
	ActionEventBindings.RemoveAll(
		[owner](const FBinding& binding)
		{
			binding->bIsGone |= binding->Handler.IsBoundToObject(owner);
			return binding->bIsGone;
		});
}
