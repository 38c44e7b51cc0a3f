#include "propertyTypes.h"

#include "cimSchema.h"
#include "text.h"

#include <map>
#include <sstream>

namespace cimom {

namespace {

// Returns the types in cim.properties. The keys are the names of the properties.
std::map<std::string, CMPIType> readStandardTypes()
{
    std::map<std::string, CMPIType> types;
    std::istringstream text(standardProperties);
    for (std::string line; std::getline(text, line);) {
        std::istringstream withoutComment(line.substr(0, line.find('#')));
        if (std::string name, type; withoutComment >> name) {
            withoutComment >> type;
            types[name] = toValue(type, nullptr).data().type;
        }
    }
    return types;
}

} // namespace

void requireStandardType(std::string const& property, CMPIType type)
{
    static auto const types = readStandardTypes();
    auto const found = types.find(property);
    if (found != types.end() && type != found->second && type != CMPI_null)
        throw CimError(CMPI_RC_ERR_INVALID_DATA_TYPE, "the CIM schema defines another type for " + property);
}

} // namespace cimom
