#pragma once

#include "SlotBase.h"

// SNew(SButton).Text(...).OnClicked(...)[child]: how widgets are made.
//
// A widget lists what it can be given between SLATE_BEGIN_ARGS and SLATE_END_ARGS, and takes it in Construct(const FArguments&).
// What it cannot do without stands behind its name, SNew(STableRow<FItem>, table), and behind the arguments of Construct.

#define SNew(WidgetType, ...)                                                                                                    \
	MakeSlateDeclaration<WidgetType>(TEXT(#WidgetType) __VA_OPT__(, ) __VA_ARGS__) <<= typename WidgetType::FArguments()
#define SAssignNew(Pointer, WidgetType, ...)                                                                                     \
	MakeSlateDeclaration<WidgetType>(TEXT(#WidgetType) __VA_OPT__(, ) __VA_ARGS__).Assign(Pointer) <<=                           \
		typename WidgetType::FArguments()

/** Makes the widget; the arguments come by the operator that binds last. */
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

/** What every widget can be given. */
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

/** A child that a widget is given. */
struct FSlotContent
{
	TSharedRef<SWidget> Widget = SNullWidget::NullWidget;
};

/** Takes the child in brackets behind the name of its slot. */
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

/** A value, taken once. */
#define SLATE_ARGUMENT(Type, Name)                                                                                               \
	Type _##Name{};                                                                                                              \
	FArguments& Name(Type value)                                                                                                 \
	{                                                                                                                            \
		_##Name = MoveTemp(value);                                                                                               \
		return *this;                                                                                                            \
	}

/** Name(object, method, ...) for an object in a shared pointer, Name_Lambda(...), and so on. */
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
/** A value, or a function that is asked for it. */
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

/** A child that stands in brackets behind Name(). */
#define SLATE_NAMED_SLOT(Arguments, Name)                                                                                        \
	FSlotContent _##Name;                                                                                                        \
	TNamedSlot<FArguments> Name()                                                                                                \
	{                                                                                                                            \
		return {*this, _##Name};                                                                                                 \
	}
/** The same, and it may stand in brackets behind everything else. */
#define SLATE_DEFAULT_SLOT(Arguments, Name)                                                                                      \
	SLATE_NAMED_SLOT(Arguments, Name)                                                                                            \
	FArguments& operator[](const TSharedRef<SWidget>& child)                                                                     \
	{                                                                                                                            \
		return Name()[child];                                                                                                    \
	}
/** Any number of slots, each behind a plus: + SVerticalBox::Slot()[child]. */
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
