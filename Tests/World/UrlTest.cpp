#include "Engine/EngineBaseTypes.h"
#include "Kismet/GameplayStatics.h"

#include <gtest/gtest.h>

TEST(Urls, RelativeUrlsExtendTheirBase)
{
	const FURL home(nullptr, TEXT("/Game/Island?loadgame=First?Host"), TRAVEL_Absolute);
	const FURL remote(nullptr, TEXT("10.0.0.5:8000/Game/Island?Name=Ann"), TRAVEL_Absolute);
	const struct
	{
		const FURL* Base;
		const TCHAR* Text;
		ETravelType Type;
		const TCHAR* Expected;
	} cases[] = {
		{nullptr, TEXT("Island"), TRAVEL_Absolute, TEXT("Island")},
		{&home, TEXT("?loadgame=Second"), TRAVEL_Relative, TEXT("/Game/Island?loadgame=Second?Host")},
		{&home, TEXT("?LOADGAME=a=b,c+d/e.f"), TRAVEL_Relative, TEXT("/Game/Island?LOADGAME=a=b,c+d/e.f?Host")},
		{&home, TEXT("?loadgame=Base #2#"), TRAVEL_Relative, TEXT("/Game/Island?loadgame=Base #2?Host#")},
		{&home, TEXT("/Game/Desert"), TRAVEL_Absolute, TEXT("/Game/Desert")},
		{&home, TEXT("10.0.0.5"), TRAVEL_Absolute, TEXT("10.0.0.5")},
		{&home, TEXT("localhost:7778"), TRAVEL_Absolute, TEXT("localhost:7778")},
		{&remote, TEXT("?Password=x"), TRAVEL_Relative, TEXT("10.0.0.5:8000/Game/Island?Name=Ann?Password=x")},
		{&remote, TEXT("/Game/Desert"), TRAVEL_Partial, TEXT("/Game/Desert?Name=Ann")},
	};
	for (const auto& entry : cases)
	{
		const FURL url(entry.Base, entry.Text, entry.Type);
		EXPECT_EQ(url.ToString(), entry.Expected) << FString(entry.Text);
		EXPECT_EQ(FURL(nullptr, *url.ToString(), TRAVEL_Absolute), url) << "reads what it wrote";
	}
	EXPECT_EQ(FURL(nullptr, TEXT("10.0.0.5/x:///Game/Island?listen"), TRAVEL_Absolute).Host, TEXT("10.0.0.5"));
	EXPECT_TRUE(home.HasOption(TEXT("host")));
	EXPECT_EQ(FString(home.GetOption(TEXT("LoadGame="), TEXT(""))), TEXT("First"));
	EXPECT_EQ(FString(home.GetOption(TEXT("load="), TEXT("none"))), TEXT("none"));
}

TEST(Urls, OptionsAreFoundByKey)
{
	const FString options = TEXT("?Name=a=b,c?Flag?Num=12?Word=x");
	EXPECT_EQ(UGameplayStatics::ParseOption(options, TEXT("name")), TEXT("a=b,c"));
	EXPECT_EQ(UGameplayStatics::ParseOption(options, TEXT("Flag")), FString());
	EXPECT_TRUE(UGameplayStatics::HasOption(options, TEXT("FLAG")));
	EXPECT_FALSE(UGameplayStatics::HasOption(options, TEXT("x")));
	EXPECT_EQ(UGameplayStatics::GetIntOption(options, TEXT("Num"), 3), 12);
	EXPECT_EQ(UGameplayStatics::GetIntOption(options, TEXT("Word"), 3), 0);
	EXPECT_EQ(UGameplayStatics::GetIntOption(options, TEXT("Other"), 3), 3);
}
