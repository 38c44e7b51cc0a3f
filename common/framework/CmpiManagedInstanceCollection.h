#pragma once

#include "Association.h"

#include <memory>
#include <variant>
#include <vector>

namespace ZMV {

// Owns the instances that a provider publishes, and handles requests for them. The instances keep the order in which
// they were added. The collection has no lock of its own. Its owner must make sure that only one thread at a time uses
// the collection.
class CmpiManagedInstanceCollection {
public:
    using Members = std::vector<CmpiManagedInstance*>;

    explicit CmpiManagedInstanceCollection(Logger const& logger);

    // Adds an instance and takes ownership of it. Always returns true.
    bool createInstance(CmpiManagedInstance* instance);
    unsigned int size() const { return static_cast<unsigned int>(_members.size()); }
    CmpiManagedInstance* getManagedInstance(unsigned int index) const; // null if there is no such index
    // Returns all instances from this index on. To get the instances that have been added since a certain moment, pass
    // the size that the collection had at that moment. This only works if no instance has been removed since.
    Members getMembersFrom(unsigned int index) const;

    // Returns the first instance with this path, or null if there is none. Also finds hidden instances. The path must
    // contain the name of the host. ZMVUtil::replaceHostName() adds it to a path that a client has sent.
    CmpiManagedInstance* getManagedInstance(CmpiCpp::CmpiObjectPath const& path) const;
    // Removes the first instance with this path, and all associations that have the instance as an end. Returns false
    // if there is no such instance.
    bool deleteInstance(CmpiCpp::CmpiObjectPath const& path);

    // Removes and deletes instances, and all associations that have one of these instances as an end.
    void remove(Members const& members);
    void clear();
    void cleanup(); // calls remove() for all hidden instances

    // The functions below handle requests of clients. They ignore hidden instances, and the host name in the path.
    // getInstance() returns false if there is no instance with the path. Functions that return an int return the number
    // of results.

    // getInstance() and enumInstances() deliver all properties, even if the client has requested only some of them.
    bool getInstance(CmpiCpp::CmpiInstanceResult& result, CmpiCpp::CmpiContext const& context,
                     CmpiCpp::CmpiObjectPath const& path, char const** properties) const;
    int enumInstances(CmpiCpp::CmpiInstanceResult& result, CmpiCpp::CmpiContext const& context,
                      CmpiCpp::CmpiObjectPath const& path, char const** properties) const;
    int enumInstanceNames(CmpiCpp::CmpiObjectPathResult& result, CmpiCpp::CmpiContext const& context,
                          CmpiCpp::CmpiObjectPath const& path) const;

    // The functions below handle requests for associations. They throw CMPI_RC_ERR_NOT_SUPPORTED if the client has
    // specified a role or a list of properties.
    int referenceNames(CmpiCpp::CmpiObjectPathResult& result, CmpiCpp::CmpiContext const& context,
                       CmpiCpp::CmpiObjectPath const& path, CmpiCpp::CmpiName const& resultClass,
                       CmpiCpp::CmpiName const& role) const;
    int references(CmpiCpp::CmpiInstanceResult& result, CmpiCpp::CmpiContext const& context,
                   CmpiCpp::CmpiObjectPath const& path, CmpiCpp::CmpiName const& resultClass,
                   CmpiCpp::CmpiName const& role, char const** properties) const;
    int associatorNames(CmpiCpp::CmpiObjectPathResult& result, CmpiCpp::CmpiContext const& context,
                        CmpiCpp::CmpiObjectPath const& path, CmpiCpp::CmpiName const& assocClass,
                        CmpiCpp::CmpiName const& resultClass, CmpiCpp::CmpiName const& role,
                        CmpiCpp::CmpiName const& resultRole) const;
    // An object that associators() has found. Contains the CIM instance if the object is in this collection. Contains
    // only the path if another provider publishes the object.
    using OtherEnd = std::variant<CmpiCpp::CmpiInstance, CmpiCpp::CmpiObjectPath>;
    // Returns the objects that are associated with the object at the path. If the result only contains the path of an
    // object, the caller must get the CIM instance from the object manager. Before this, the caller must release the
    // lock that protects this collection, because the other provider may send a request back to the caller's provider.
    std::vector<OtherEnd> associators(CmpiCpp::CmpiObjectPath const& path, CmpiCpp::CmpiName const& assocClass,
                                      CmpiCpp::CmpiName const& resultClass, CmpiCpp::CmpiName const& role,
                                      CmpiCpp::CmpiName const& resultRole, char const** properties) const;

private:
    // Throws CMPI_RC_ERR_NOT_SUPPORTED if the client has specified one of these filters. A filter that the client
    // hasn't specified is null or empty.
    void throwIfFiltersAreUsed(CmpiCpp::CmpiName const& role, CmpiCpp::CmpiName const& resultRole,
                               char const** properties) const;
    void warnIfPropertiesAreFiltered(char const** properties) const;
    // Calls visit(instance) for each visible instance that has the class and the namespace of the path.
    template <class Visit>
    void visitInstancesOfClass(CmpiCpp::CmpiObjectPath const& path, Visit const& visit) const;
    // Calls visit(association, end) for each visible association that has the object at the path as an end. If
    // resultClass isn't empty, only visits associations of this class and its subclasses.
    template <class Visit>
    void visitAssociations(CmpiCpp::CmpiObjectPath const& path, CmpiCpp::CmpiName const& resultClass,
                           Visit const& visit) const;
    // Calls visit(end) for each object that is associated with the object at the path. If assocClass isn't empty, only
    // considers associations of this class and its subclasses.
    template <class Visit>
    void visitAssociatedObjects(CmpiCpp::CmpiObjectPath const& path, CmpiCpp::CmpiName const& assocClass,
                                Visit const& visit) const;

    Logger const _logger;
    std::vector<std::unique_ptr<CmpiManagedInstance>> _members;
};

} // namespace ZMV
