/*
 * Plays a small game for each client, driven by the client's own messages. A payload is split into
 * a two-byte number and JSON, and the number picks the reaction: a login or a gate puts the hero
 * into a scene, a beat moves the people on, and a said text gets an answer. These reactions share
 * the current scene and its count of beats, which are set together on entering.
 */
#include "content/VillageGame.h"

#include <cmath>
#include <nlohmann/json.hpp>

#include "base/ByteReader.h"
#include "content/ByteWriter.h"

namespace content {

using nlohmann::json;

namespace {

// Numbers of messages; sample/content/scripts/xinshou/connection.lua has the same.
enum Id : uint16_t {
    Login = 1,
    Beat,
    Arrived,
    Say,
    // The following values count on from here, up to Alive at 106, so an entry put in between
    // shifts the later ones away from those in the Lua script.
    Hero = 101,
    Come,
    Walk,
    Leave,
    Answer,
    Alive,
    EnterScene = 1100
};

struct Place {
    float x, z;
};

struct Person {
    const char* kind;
    int comes, leaves;  // beats after the hero's arrival
    Place from, to;
};
// The first guard appears at (60, 56) on beat 1, sets out for (66, 60) at once and is gone on beat
// 8.
constexpr Person people[] = {{"guard", 1, 8, {60, 56}, {66, 60}},
                             {"gardener", 1, 7, {52, 58}, {56, 62}},
                             {"guard", 2, 8, {70, 62}, {62, 62}}};

enum SceneId { Village = 1, Valley = 2 };
struct Gate {
    SceneId from;
    Place at;
    SceneId to;
    Place arrival;
};
constexpr Gate gates[] = {{Village, {89, 45}, Valley, {3, 31}}, {Valley, {3, 31}, Village, {89, 45}}};
constexpr Place home{61, 53};

class VillageGame {
public:
    VillageGame(Connection& c, const OnSend& s) : client(c), onSend(s) {}

    // False ends the connection, also for what no client of ours sends.
    bool Receive(const std::string& payload) {
        base::ByteReader reader({reinterpret_cast<const uint8_t*>(payload.data()), payload.size()});
        const uint16_t id = reader.U16();
        // The min keeps the start inside a payload shorter than two bytes. Text that is no JSON
        // gives a discarded value, and at() on it throws in Handle, which makes Receive return
        // false.
        const json content = json::parse(payload.begin() + std::min<long>(2, long(payload.size())),
                                         payload.end(), nullptr, false);
        try {
            Handle(id, content);
            return true;
        } catch (const json::exception&) {
            return false;
        }
    }

private:
    void Handle(uint16_t id, const json& content) {
        if (id == Login) {
            name = content.at("name");
            Enter(Village, home);
        } else if (id == Beat) {
            Send(Alive, json::object());
            if (scene == Village) MovePeople(++beats);
        } else if (id == Arrived) {
            PassGate({content.at("x"), content.at("z")});
        } else if (id == Say) {
            // The text itself isn't used; reading it throws if it is missing or no string.
            content.at("text").get<std::string>();
            Send(Answer, {{"text", "be welcome, " + name}});
        }
    }

    void Enter(SceneId id, Place place) {
        scene = id;
        // Starting over lets the people come again on each return to the village.
        beats = 0;
        // The client looks for the scene's number behind two bytes of no meaning.
        const Bytes body = ByteWriter().U16(0).I32(id).bytes;
        SendMessage(EnterScene, {reinterpret_cast<const char*>(body.data()), body.size()});
        Send(Hero, {{"x", place.x}, {"z", place.z}});
    }

    void PassGate(Place hero) {
        constexpr float Near = 3;
        // A hero at (87, 46) is about 2.2 from the village's gate at (89, 45) and passes. Before
        // the login the scene is 0, which no gate leads from.
        for (const Gate& gate : gates)
            if (gate.from == scene && std::hypot(hero.x - gate.at.x, hero.z - gate.at.z) < Near)
                return Enter(gate.to, gate.arrival);
    }

    void MovePeople(int beat) {
        // A person's number is the place in the list, from 1, so Come, Walk and Leave agree on it.
        int id = 0;
        for (const Person& person : people) {
            ++id;
            if (beat == person.comes) {
                Send(Come, {{"id", id}, {"kind", person.kind}, {"x", person.from.x}, {"z", person.from.z}});
                Send(Walk, {{"id", id}, {"x", person.to.x}, {"z", person.to.z}});
            }
            if (beat == person.leaves) Send(Leave, {{"id", id}});
        }
    }

    void Send(Id id, const json& content) { SendMessage(id, content.dump()); }
    void SendMessage(Id id, std::string_view body) {
        const std::string message = Message(id, body);
        // Calling an empty std::function would throw, and PlayVillage's default is one.
        if (onSend) onSend(id, message.size());
        client.Send(Frame(message));
    }

    Connection& client;
    const OnSend onSend;
    std::string name;
    int scene = 0;  // none before the login
    int beats = 0;  // since the hero came to the scene
};

}  // namespace

GameServer::Joined PlayVillage(OnSend onSend) {
    return [onSend = std::move(onSend)](Connection& client) -> GameServer::Receive {
        // Through the shared_ptr, copies of this lambda go on with the same game.
        return [game = std::make_shared<VillageGame>(client, onSend)](const std::string& payload) {
            return game->Receive(payload);
        };
    };
}

}  // namespace content
