#include "protocol/Line.h"

void Line::Write(std::string_view bytes)
{
    if (!isOpen || isClosing || bytes.empty())
        return;
    outgoing += bytes;
    NotifyCarrier();
}

void Line::NotifyCarrier()
{
    if (carrier)
        carrier->OnWrite();
}

void Line::Flush()
{
    if (carrier)
        carrier->Flush();
}

void Line::Close(int error)
{
    if (!isOpen)
        return;
    const std::shared_ptr<Line> alive = weak_from_this().lock();
    if (error == 0 && !outgoing.empty())
        Flush();
    if (!std::exchange(isOpen, false))
        return; // Flush has failed, and closed it already
    if (const std::shared_ptr<Carrier> was = std::exchange(carrier, nullptr))
        was->Close();
    OnClose(error);
}

void Line::CloseWhenSent()
{
    isClosing = true;
    if (outgoing.empty())
        Close();
    else
        Flush();
}
