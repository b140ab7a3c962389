#include "WebServer.h"

#include "Containers/StringConv.h"
#include "Misc/CString.h"
#include "Misc/ScopeLock.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

FWebServer::FWebServer(FAnswer answer) : Answer(MoveTemp(answer)), Socket(socket(AF_INET, SOCK_STREAM, 0))
{
	sockaddr_in address = {};
	address.sin_family = AF_INET;
	address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
	socklen_t size = sizeof(address);
	bind(Socket, reinterpret_cast<sockaddr*>(&address), size);
	listen(Socket, 8);
	getsockname(Socket, reinterpret_cast<sockaddr*>(&address), &size);
	Port = ntohs(address.sin_port);
	Thread = std::thread([this] { Run(); });
}

FWebServer::~FWebServer()
{
	shutdown(Socket, SHUT_RDWR);
	Thread.join();
	close(Socket);
}

FString FWebServer::GetURL(const TCHAR* path) const
{
	return FString::Printf(TEXT("http://127.0.0.1:%d%s"), Port, path);
}

TArray<FString> FWebServer::GetRequests() const
{
	const FScopeLock lock(&Section);
	return Requests;
}

void FWebServer::Run()
{
	for (int client = accept(Socket, nullptr, nullptr); client >= 0; client = accept(Socket, nullptr, nullptr))
	{
		Serve(client);
		close(client);
	}
}

void FWebServer::Serve(int client)
{
	// Counts bytes, because the text may have fewer characters.
	TArray<char> received;
	FString request;
	int32 wanted = TNumericLimits<int32>::Max();
	char buffer[4096];
	while (received.Num() < wanted)
	{
		const ssize_t count = recv(client, buffer, sizeof(buffer), 0);
		if (count <= 0)
		{
			return;
		}
		received.Append(buffer, int32(count));
		request = FUTF8ToTCHAR(received.GetData(), received.Num()).Get();
		if (const int32 head = request.Find(TEXT("\r\n\r\n")); head != INDEX_NONE)
		{
			const int32 length = request.Find(TEXT("Content-Length: "));
			wanted = head + 4 + (length == INDEX_NONE ? 0 : FCString::Atoi(*request + length + 16));
		}
	}
	{
		const FScopeLock lock(&Section);
		Requests.Add(request);
	}
	const FTCHARToUTF8 answer(*Answer(request));
	for (int32 sent = 0; sent < answer.Length();)
	{
		const ssize_t count = send(client, answer.Get() + sent, size_t(answer.Length() - sent), MSG_NOSIGNAL);
		if (count <= 0)
		{
			return;
		}
		sent += int32(count);
	}
}
