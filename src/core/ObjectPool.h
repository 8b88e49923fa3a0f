// Pools of records and lists for those who churn through them. Main thread only.
#pragma once

#include <functional>
#include <list>
#include <memory>
#include <vector>

#include "engine/Log.h"

template <class T>
class ObjectPool {
    struct Node : T {
        bool pooled = false;
    };

public:
    using Element = std::shared_ptr<Node>;  // a T

    // `actionOnRelease` makes a released element look new.
    explicit ObjectPool(std::function<void(T&)> actionOnRelease = {})
        : m_ActionOnRelease(std::move(actionOnRelease)) {}

    Element Get() {
        if (m_Stack.empty()) return std::make_shared<Node>();
        Element element = std::move(m_Stack.back());
        m_Stack.pop_back();
        element->pooled = false;
        return element;
    }

    // An element that is in the pool already is left alone, so two holders never share one.
    void Release(const Element& element) {
        if (!m_Stack.empty() && m_Stack.back() == element)
            engine::LogError("Internal error. Trying to destroy object that is already released to pool.");
        if (element->pooled) return;
        if (m_ActionOnRelease) m_ActionOnRelease(*element);
        element->pooled = true;
        m_Stack.push_back(element);
    }

    void Clear() { m_Stack.clear(); }

private:
    std::vector<Element> m_Stack;
    std::function<void(T&)> m_ActionOnRelease;
};

// One pool a type of container, for the whole process. Released ones are emptied and keep their capacity.
template <class Container>
class ContainerPool {
public:
    using Element = typename ObjectPool<Container>::Element;

    static Element Get() { return Pool().Get(); }
    static void Release(const Element& toRelease) { Pool().Release(toRelease); }

private:
    static ObjectPool<Container>& Pool() {
        static ObjectPool<Container> s_ListPool([](Container& list) { list.clear(); });
        return s_ListPool;
    }
};

template <class T>
using ListPool = ContainerPool<std::vector<T>>;

namespace QelEngine {

using ::ListPool;
using ::ObjectPool;
template <class T>
using LinkedListPool = ContainerPool<std::list<T>>;

}  // namespace QelEngine
