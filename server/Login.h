// The short line on which a client says who it is, learns where the gate is, and gets the key to it.
//
// All clients send the same short password. Whoever tries to guess it is answered later and later, and so is
// everybody else at his address who hasn't been here before.
#pragma once

#include "protocol/Limits.h"
#include "protocol/messages/AccountMessages.h"

#include <map>

class Line;
class Server;

class Login {
public:
    explicit Login(Server& of) : server(of) {}

    std::shared_ptr<Line> MakeLine();
    void AnswerTheDue(); // whose wait is over
    void Forget();       // who guessed long ago

private:
    class Caller;
    struct Guesses {
        int wrong = 0;
        double nextAt = 0; // when the next one has its turn
        Allowance newcomers = Limits::Newcomers, returns = Limits::Returns;
    };

    std::optional<double> TakeTurn(const std::string& guesser);
    bool MayComeIn(const Caller& caller);
    void Check(Caller& caller);

    Server& server;
    std::unordered_map<std::string, Guesses> guesses; // by address, or by a device that has an account
    std::multimap<double, std::weak_ptr<Caller>> waiting;
};
