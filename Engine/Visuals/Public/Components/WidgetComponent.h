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

/**
 * A widget that hangs in the world, or whose picture others show. The picture is empty, but it is known what it would be of.
 *
 * There are no widgets where nothing is drawn, as on dedicated servers.
 */
UCLASS()
class ENGINE_API UWidgetComponent : public UMeshComponent
{
	GENERATED_BODY()

public:
	explicit UWidgetComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	virtual void SetWidget(UUserWidget* widget);
	/** Null until there is one: a widget of the component's class is made at the registration. */
	UUserWidget* GetUserWidgetObject() const { return Widget; }
	void SetWidgetClass(TSubclassOf<UUserWidget> type);
	TSubclassOf<UUserWidget> GetWidgetClass() const { return WidgetClass; }
	/** Makes the widget, and its drawing ready: material 0 becomes a dynamic copy. Registration does it too. */
	virtual void InitWidget();

	void SetDrawSize(FVector2D size);
	void SetBlendMode(EWidgetBlendMode mode) { BlendMode = mode; }
	void SetWidgetSpace(EWidgetSpace space) { Space = space; }

	/** Null until the first update after registration, which comes before any timer for the next tick that was set later. */
	UTextureRenderTarget2D* GetRenderTarget() const { return RenderTarget; }
	/** The copy of material 0 that shows the picture; null before it is made. */
	UMaterialInstanceDynamic* GetMaterialInstance() const;
	/** Draws the widget now. Otherwise it is drawn in each tick. */
	virtual void DrawWidgetToRenderTarget(float deltaTime);
	int32 GetNumDraws() const { return NumDraws; }
	/** Whom the picture shows: the widget as of the last drawing. */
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
	/** The widget's screen. */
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
