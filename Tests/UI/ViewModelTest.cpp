#include "SampleModel.h"
#include "UObject/ObjectGlobals.h"

#include <gtest/gtest.h>

using UE::FieldNotification::FFieldId;
using UE::FieldNotification::FindField;

TEST(ViewModels, KnowTheirFieldsInTheOrderOfDeclaration)
{
	const UClass* const type = USampleModel::StaticClass();
	int32 index = 0;
	for (const TCHAR* const name : {TEXT("Title"), TEXT("HasTitle"), TEXT("Count"), TEXT("Owner"), TEXT("IsFull")})
	{
		EXPECT_EQ(FindField(type, name).Index, index++) << FString(name);
	}
	EXPECT_FALSE(FindField(type, TEXT("Silent")).IsValid());
	EXPECT_FALSE(FindField(USampleModelBase::StaticClass(), TEXT("Count")).IsValid());
}

TEST(ViewModels, NotifyListenersOnlyOfRealChanges)
{
	USampleModel* const model = NewObject<USampleModel>();
	TArray<FString> told;
	const auto note = [&](const TCHAR* who)
	{
		return FFieldValueChangedDelegate::CreateLambda(
			[&told, who, model](UObject* object, FFieldId field)
			{
				EXPECT_EQ(object, model);
				told.Add(FString(who) + field.Name.ToString());
			});
	};
	EXPECT_FALSE(model->AddFieldValueChangedDelegate(TEXT("Silent"), note(TEXT("?"))).IsValid());
	const FDelegateHandle first = model->AddFieldValueChangedDelegate(TEXT("Count"), note(TEXT("1 ")));
	model->AddFieldValueChangedDelegate(TEXT("IsFull"), note(TEXT("2 ")));
	model->SetCount(0);
	model->SetCount(3);
	model->SetCount(3);
	EXPECT_EQ(FString::Join(told, TEXT(", ")), TEXT("1 Count, 2 IsFull"));

	// Listeners may be added and removed during a call.
	told.Reset();
	model->AddFieldValueChangedDelegate(TEXT("Count"), FFieldValueChangedDelegate::CreateLambda(
														   [&](UObject*, FFieldId field)
														   {
															   model->RemoveFieldValueChangedDelegate(field, first);
															   model->AddFieldValueChangedDelegate(
																   TEXT("Owner"), note(TEXT("3 ")));
														   }));
	model->SetCount(4);
	EXPECT_EQ(FString::Join(told, TEXT(", ")), TEXT("2 IsFull"));

	told.Reset();
	model->AddFieldValueChangedDelegate(TEXT("Title"), note(TEXT("4 ")));
	for (const TCHAR* const title : {TEXT("a"), TEXT("a"), TEXT("A")})
	{
		model->SetTitle(FText::FromString(title));
	}
	EXPECT_EQ(FString::Join(told, TEXT(", ")), TEXT("4 Title, 4 Title"));
}
