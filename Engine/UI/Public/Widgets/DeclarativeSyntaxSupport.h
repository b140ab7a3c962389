#pragma once

#include "SlotBase.h"

// Syntax for creating widgets: SNew(SButton).Text(...).OnClicked(...)[child]
//
// A widget declares its optional arguments between SLATE_BEGIN_ARGS and SLATE_END_ARGS, and receives them in Construct(const FArguments&).
// Required arguments follow the type name, as in SNew(STableRow<FItem>, table). They are further parameters of Construct.

#define SNew(WidgetType, ...)                                                                                                    \
	MakeSlateDeclaration<WidgetType>(TEXT(#WidgetType) __VA_OPT__(, ) __VA_ARGS__) <<= typename WidgetType::FArguments()
#define SAssignNew(Pointer, WidgetType, ...)                                                                                     \
	MakeSlateDeclaration<WidgetType>(TEXT(#WidgetType) __VA_OPT__(, ) __VA_ARGS__).Assign(Pointer) <<=                           \
		typename WidgetType::FArguments()

/**
 * Creates a widget. SNew passes the arguments with the operator <<=, because this operator is evaluated after all others in the expression.
 */
template <typename WidgetType, typename Constructor>
class TSlateDeclaration
{
public:
	TSlateDeclaration(const TCHAR* type, Constructor construct) : Widget(MakeShared<WidgetType>()), Construct(construct)
	{
		Widget->SetType(type);
	}

	template <typename Pointer>
	TSlateDeclaration& Assign(Pointer& pointer)
	{
		pointer = Widget;
		return *this;
	}
	TSharedRef<WidgetType> operator<<=(const typename WidgetType::FArguments& arguments) const
	{
		if (arguments._Visibility.IsSet())
		{
			Widget->SetVisibility(arguments._Visibility);
		}
		Construct(*Widget, arguments);
		return Widget;
	}

private:
	TSharedRef<WidgetType> Widget;
	Constructor Construct;
};

template <typename WidgetType, typename... Required>
auto MakeSlateDeclaration(const TCHAR* type, Required... required)
{
	const auto construct = [required...](WidgetType& widget, const typename WidgetType::FArguments& arguments)
	{ widget.Construct(arguments, required...); };
	return TSlateDeclaration<WidgetType, decltype(construct)>(type, construct);
}

/** Arguments that all widgets have. */
template <typename Arguments>
struct TSlateBaseArguments
{
	TAttribute<EVisibility> _Visibility;
	Arguments& Visibility(TAttribute<EVisibility> visibility)
	{
		_Visibility = MoveTemp(visibility);
		return static_cast<Arguments&>(*this);
	}
};

/** A child widget that is passed as an argument. */
struct FSlotContent
{
	TSharedRef<SWidget> Widget = SNullWidget::NullWidget;
};

/** Allows a child in brackets after the name of its slot, as in MenuContent()[child]. */
template <typename Arguments>
struct TNamedSlot
{
	Arguments& operator[](const TSharedRef<SWidget>& widget) const
	{
		Content.Widget = widget;
		return Owner;
	}

	Arguments& Owner;
	FSlotContent& Content;
};

#define SLATE_BEGIN_ARGS(WidgetType)                                                                                             \
public:                                                                                                                          \
	struct FArguments : public TSlateBaseArguments<FArguments>                                                                   \
	{                                                                                                                            \
		FArguments()
#define SLATE_END_ARGS()                                                                                                         \
	}                                                                                                                            \
	;

/** Declares an argument that is a plain value. SLATE_ATTRIBUTE also accepts a function. */
#define SLATE_ARGUMENT(Type, Name)                                                                                               \
	Type _##Name{};                                                                                                              \
	FArguments& Name(Type value)                                                                                                 \
	{                                                                                                                            \
		_##Name = MoveTemp(value);                                                                                               \
		return *this;                                                                                                            \
	}

/**
 * Declares functions that bind a callback: Name for objects held by a shared pointer, Name_UObject for UObjects, and Name_Lambda for
 * lambdas.
 */
#define SLATE_BINDINGS(DelegateType, Name)                                                                                       \
	template <typename Owner, typename Method, typename... Bound>                                                                \
	FArguments& Name(Owner* owner, Method method, Bound&&... bound)                                                              \
	{                                                                                                                            \
		return Name(DelegateType::CreateSP(owner, method, static_cast<Bound&&>(bound)...));                                      \
	}                                                                                                                            \
	template <typename... Binding>                                                                                               \
	FArguments& Name##_UObject(Binding&&... binding)                                                                             \
	{                                                                                                                            \
		return Name(DelegateType::CreateUObject(static_cast<Binding&&>(binding)...));                                            \
	}                                                                                                                            \
	template <typename... Binding>                                                                                               \
	FArguments& Name##_Lambda(Binding&&... binding)                                                                              \
	{                                                                                                                            \
		return Name(DelegateType::CreateLambda(static_cast<Binding&&>(binding)...));                                             \
	}
/** Declares an argument that is either a fixed value or a function that returns the value. */
#define SLATE_ATTRIBUTE(Type, Name)                                                                                              \
	SLATE_ARGUMENT(TAttribute<Type>, Name)                                                                                       \
	FArguments& Name(TDelegate<Type()> getter)                                                                                   \
	{                                                                                                                            \
		return Name(TAttribute<Type>::Create(MoveTemp(getter)));                                                                 \
	}                                                                                                                            \
	SLATE_BINDINGS(TDelegate<Type()>, Name)
#define SLATE_EVENT(DelegateType, Name)                                                                                          \
	SLATE_ARGUMENT(DelegateType, Name)                                                                                           \
	SLATE_BINDINGS(DelegateType, Name)

/** Declares an argument for a child widget, which follows in brackets: Name()[child]. */
#define SLATE_NAMED_SLOT(Arguments, Name)                                                                                        \
	FSlotContent _##Name;                                                                                                        \
	TNamedSlot<FArguments> Name()                                                                                                \
	{                                                                                                                            \
		return {*this, _##Name};                                                                                                 \
	}
/** Like SLATE_NAMED_SLOT, but the child can also follow in brackets after all other arguments. */
#define SLATE_DEFAULT_SLOT(Arguments, Name)                                                                                      \
	SLATE_NAMED_SLOT(Arguments, Name)                                                                                            \
	FArguments& operator[](const TSharedRef<SWidget>& child)                                                                     \
	{                                                                                                                            \
		return Name()[child];                                                                                                    \
	}
/** Declares an argument for any number of slots. Each slot follows a plus sign: + SVerticalBox::Slot()[child]. */
#define SLATE_SLOT_ARGUMENT(SlotType, Name)                                                                                      \
	TArray<TSharedPtr<SlotType>> _##Name;                                                                                        \
	FArguments& operator+(SlotType& slot)                                                                                        \
	{                                                                                                                            \
		_##Name.Add(MakeShared<SlotType>(MoveTemp(slot)));                                                                       \
		return *this;                                                                                                            \
	}                                                                                                                            \
	FArguments& operator+(SlotType&& slot)                                                                                       \
	{                                                                                                                            \
		return *this + slot;                                                                                                     \
	}
