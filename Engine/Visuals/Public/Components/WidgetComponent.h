#pragma once

#include "Components/MeshComponent.h"
#include "Templates/SubclassOf.h"
#include "WidgetComponent.generated.h"

class SWindow;
class UTextureRenderTarget2D;
class UUserWidget;

UENUM()
enum class EWidgetBlendMode : uint8
{
	Opaque,
	Masked,
	Transparent
};

UENUM()
enum class EWidgetSpace : uint8
{
	World,
	Screen
};

/** Shows a widget in the world. Dedicated servers do not create the widget. */
UCLASS()
class ENGINE_API UWidgetComponent : public UMeshComponent
{
	GENERATED_BODY()

public:
	explicit UWidgetComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	virtual void SetWidget(UUserWidget* widget);
	/** Returns the widget, or null if it does not exist yet. It is created when the component is registered. */
	UUserWidget* GetUserWidgetObject() const { return Widget; }
	void SetWidgetClass(TSubclassOf<UUserWidget> type);
	TSubclassOf<UUserWidget> GetWidgetClass() const { return WidgetClass; }
	/** Creates the widget, and replaces material 0 with a dynamic instance. Also called when the component is registered. */
	virtual void InitWidget();

	void SetDrawSize(FVector2D size);
	void SetBlendMode(EWidgetBlendMode mode) { BlendMode = mode; }
	void SetWidgetSpace(EWidgetSpace space) { Space = space; }

	/** Returns the texture into which the widget is drawn. Null until the tick after the component was registered. */
	UTextureRenderTarget2D* GetRenderTarget() const { return RenderTarget; }
	/**
	 * Returns the component's first material, which shows the widget's texture. Null until the dynamic instance of this material is
	 * created.
	 */
	UMaterialInstanceDynamic* GetMaterialInstance() const;
	/** Draws the widget immediately. This function is also called in each tick. */
	virtual void DrawWidgetToRenderTarget(float deltaTime);
	int32 GetNumDraws() const { return NumDraws; }
	/** Returns the widget that was last drawn into the texture. */
	UUserWidget* GetDrawnWidget() const { return DrawnWidget; }

	int32 GetNumMaterials() const override { return 1; }
	void TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction) override;

	UPROPERTY()
	EWidgetBlendMode BlendMode = EWidgetBlendMode::Masked;
	UPROPERTY()
	EWidgetSpace Space = EWidgetSpace::World;

protected:
	void OnRegister() override;
	void OnUnregister() override;

private:
	void UpdateRenderTarget();
	void ShowWidget();

	UPROPERTY(EditAnywhere)
	TSubclassOf<UUserWidget> WidgetClass;
	TSharedPtr<SWindow> Window;

	UPROPERTY()
	FIntPoint DrawSize = FIntPoint(500, 500);
	UPROPERTY(Transient)
	TObjectPtr<UUserWidget> Widget;
	UPROPERTY(Transient)
	TObjectPtr<UUserWidget> DrawnWidget;
	UPROPERTY(Transient)
	TObjectPtr<UTextureRenderTarget2D> RenderTarget;
	int32 NumDraws = 0;
};
