// The programs that paint meshes, by the names that materials use.
#pragma once
#include <string>

namespace engine {

// The whole text of one stage. Throws std::runtime_error for an unknown name.
std::string VertexShader(const std::string& name);
std::string FragmentShader(const std::string& name);

}  // namespace engine
