#include "Async/TaskGraphInterfaces.h"
#include "HAL/PlatformProcess.h"
#include "HAL/PlatformTime.h"
#include "HttpModule.h"
#include "Misc/ConfigCacheIni.h"
#include "Misc/CoreDelegates.h"
#include "WebServer.h"

#include <gtest/gtest.h>

namespace
{
	struct FHttpTest : testing::Test
	{
		struct FResult
		{
			int32 Count = 0;
			int32 Code = 0;
			FString Content;
			bool bSucceeded = false;
		};

		~FHttpTest() override
		{
			FHttpModule::Get().SetResponder(nullptr);
			AllowRequests(false);
		}
		static void AllowRequests(bool allow) { GConfig->SetBool(TEXT("HTTP"), TEXT("bAllowRequests"), allow, GEngineIni); }

		/** Sends a request and waits for the answer. The test keeps no reference to the request, which has to stay alive without it. */
		static FResult Ask(
			const FString& url, TFunctionRef<void(IHttpRequest&)> prepare = [](IHttpRequest&) {})
		{
			FResult result;
			{
				const TSharedRef<IHttpRequest> request = FHttpModule::Get().CreateRequest();
				request->SetURL(url);
				prepare(*request);
				request->OnProcessRequestComplete().BindLambda(
					[&result](FHttpRequestPtr, FHttpResponsePtr response, bool succeeded)
					{
						++result.Count;
						result.bSucceeded = succeeded;
						result.Code = response ? response->GetResponseCode() : 0;
						result.Content = response ? response->GetContentAsString() : FString();
					});
				request->ProcessRequest();
				EXPECT_EQ(result.Count, 0) << "never inside the call";
			}
			FHttpModule::WaitForAnswers();
			PumpGameThreadTasks();
			PumpGameThreadTasks();
			EXPECT_EQ(result.Count, 1);
			return result;
		}
	};
}

TEST_F(FHttpTest, RequestsFailWithoutPermissionOrValidAddress)
{
	AllowRequests(false);
	EXPECT_FALSE(Ask(TEXT("http://127.0.0.1/")).bSucceeded);

	AllowRequests(true);
	for (const TCHAR* const url : {TEXT(""), TEXT("http://"), TEXT("file:///etc/hostname"), TEXT("no address"),
			 TEXT("http://127.0.0.1/\r\nX: y"), TEXT("http://127.0.0.1:1/nobody-listens")})
	{
		EXPECT_FALSE(Ask(url).bSucceeded) << FString(url);
	}
	const TSharedRef<IHttpRequest> request = FHttpModule::Get().CreateRequest();
	EXPECT_FALSE(request->ProcessRequest());
}

TEST_F(FHttpTest, ResponderCanReplaceTheNetwork)
{
	FHttpModule::Get().SetResponder([](const IHttpRequest& request)
		{ return FHttpModule::MakeResponse(request.GetVerb() == TEXT("PUT") ? 201 : 404, request.GetHeader(TEXT("X-Key"))); });
	const FResult result = Ask(TEXT("https://example.org/feedback"),
		[](IHttpRequest& request)
		{
			request.SetVerb(TEXT("PUT"));
			request.SetHeader(TEXT("X-Key"), TEXT("7"));
		});
	EXPECT_EQ(result.Code, 201);
	EXPECT_EQ(result.Content, TEXT("7"));
}

TEST_F(FHttpTest, TransfersTextAndLimitsSizeAndRedirects)
{
	const FWebServer server(
		[](const FString& request) -> FString
		{
			if (request.StartsWith(TEXT("GET /away")))
			{
				return TEXT("HTTP/1.1 302 Found\r\nLocation: file:///etc/hostname\r\nContent-Length: 0\r\n\r\n");
			}
			if (request.StartsWith(TEXT("GET /round")))
			{
				return TEXT("HTTP/1.1 302 Found\r\nLocation: /round\r\nContent-Length: 0\r\n\r\n");
			}
			if (request.StartsWith(TEXT("GET /endless")))
			{
				FString flood(TEXT("HTTP/1.1 200 OK\r\nConnection: close\r\n\r\n"));
				TArray<TCHAR>& characters = flood.GetCharArray();
				characters.Pop();
				const int32 head = characters.Num();
				characters.SetNumUninitialized(head + (20 << 20) + 1);
				for (int32 index = head; index < characters.Num() - 1; ++index)
				{
					characters[index] = 'x';
				}
				characters.Last() = 0;
				return flood;
			}
			return TEXT("HTTP/1.1 418 Teapot\r\nConnection: close\r\n\r\nGrüße");
		});
	AllowRequests(true);
	const FResult result = Ask(server.GetURL(TEXT("/feedback")),
		[](IHttpRequest& request)
		{
			request.SetVerb(TEXT("POST"));
			request.SetHeader(TEXT("Content-Type"), TEXT("application/json"));
			request.SetContentAsString(TEXT("{\"text\":\"Öl\"}"));
		});
	EXPECT_TRUE(result.bSucceeded);
	EXPECT_EQ(result.Code, 418);
	EXPECT_EQ(result.Content, TEXT("Grüße"));
	ASSERT_EQ(server.GetRequests().Num(), 1);
	EXPECT_TRUE(server.GetRequests()[0].StartsWith(TEXT("POST /feedback HTTP/1.1")));
	EXPECT_TRUE(server.GetRequests()[0].Contains(TEXT("Content-Type: application/json")));
	EXPECT_TRUE(server.GetRequests()[0].EndsWith(TEXT("{\"text\":\"Öl\"}")));
	Ask(server.GetURL(TEXT("/ping")),
		[](IHttpRequest& request)
		{
			request.SetVerb(TEXT("PUT"));
			request.SetHeader(TEXT("X-Empty"), FString());
		});
	EXPECT_TRUE(server.GetRequests().Last().Contains(TEXT("Content-Length: 0\r\n")));
	EXPECT_TRUE(server.GetRequests().Last().Contains(TEXT("X-Empty:\r\n")));

	EXPECT_FALSE(Ask(server.GetURL(TEXT("/away"))).bSucceeded) << "no redirection out of the web";
	EXPECT_FALSE(Ask(server.GetURL(TEXT("/round"))).bSucceeded);
	EXPECT_FALSE(Ask(server.GetURL(TEXT("/endless"))).bSucceeded);
}

using FHttpDeathTest = FHttpTest;

TEST_F(FHttpDeathTest, EndingTheProgramAbortsTransfers)
{
	const FWebServer server(
		[](const FString&)
		{
			FPlatformProcess::Sleep(20);
			return FString();
		});
	const auto endDuringTransfer = [&server]
	{
		AllowRequests(true);
		const TSharedRef<IHttpRequest> request = FHttpModule::Get().CreateRequest();
		request->SetURL(server.GetURL(TEXT("/slow")));
		request->ProcessRequest();
		while (server.GetRequests().IsEmpty())
		{
			FPlatformProcess::Sleep(0.001f);
		}
		const double start = FPlatformTime::Seconds();
		FCoreDelegates::OnPreExit.Broadcast();
		std::exit(FPlatformTime::Seconds() - start < 10 ? 0 : 1);
	};
	GTEST_FLAG_SET(death_test_style, "threadsafe");
	EXPECT_EXIT(endDuringTransfer(), testing::ExitedWithCode(0), "");
}
