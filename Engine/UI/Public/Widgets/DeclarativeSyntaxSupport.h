#pragma once

#include "Widgets/SWidget.h"

// SNew(SButton).Text(...).OnClicked(...)[child]: how widgets are made.
//
// A widget lists what it can be given between SLATE_BEGIN_ARGS and SLATE_END_ARGS, and takes it in Construct(const FArguments&).

#define SNew(WidgetType, ...) FSlateDeclaration<WidgetType>(TEXT(#WidgetType)) <<= WidgetType::FArguments()
#define SAssignNew(Pointer, WidgetType, ...)                                                                                     \
	FSlateDeclaration<WidgetType>(TEXT(#WidgetType)).Assign(Pointer) <<= WidgetType::FArguments()

/** Makes the widget; the arguments come by the operator that binds last. */
template <typename WidgetType>
class FSlateDeclaration
{
public:
	explicit FSlateDeclaration(const TCHAR* type) : Widget(MakeShared<WidgetType>()) { Widget->SetType(type); }

	template <typename Pointer>
	FSlateDeclaration& Assign(Pointer& pointer)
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
		Widget->Construct(arguments);
		return Widget;
	}

private:
	TSharedRef<WidgetType> Widget;
};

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

#define SLATE_BEGIN_ARGS(WidgetType)                                                                                             \
public:                                                                                                                          \
	struct FArguments : public TSlateBaseArguments<FArguments>                                                                   \
	{                                                                                                                            \
		FArguments()
#define SLATE_END_ARGS()                                                                                                         \
	}                                                                                                                            \
	;

#define SLATE_MEMBER(Type, Name)                                                                                                 \
	Type _##Name{};                                                                                                              \
	FArguments& Name(Type value)                                                                                                 \
	{                                                                                                                            \
		_##Name = MoveTemp(value);                                                                                               \
		return *this;                                                                                                            \
	}
/** A value, taken once. */
#define SLATE_ARGUMENT(Type, Name) SLATE_MEMBER(Type, Name)
/** A value, or a function that is asked for it. */
#define SLATE_ATTRIBUTE(Type, Name) SLATE_MEMBER(TAttribute<Type>, Name)
#define SLATE_EVENT(DelegateType, Name) SLATE_MEMBER(DelegateType, Name)
/** A child that may stand in brackets behind the rest. */
#define SLATE_DEFAULT_SLOT(Arguments, Name)                                                                                      \
	SLATE_MEMBER(TSharedPtr<SWidget>, Name)                                                                                      \
	FArguments& operator[](const TSharedRef<SWidget>& child)                                                                     \
	{                                                                                                                            \
		_##Name = child;                                                                                                         \
		return *this;                                                                                                            \
	}
