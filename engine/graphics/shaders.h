// The programs that paint meshes, by the names that materials use.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// The whole text of one stage. Throws std::runtime_error for an unknown name.
std::string VertexShader(const std::string& name);
std::string FragmentShader(const std::string& name);

std::vector<std::string_view> ShaderNames();
std::vector<std::string_view> ShaderValues();  // the names of all that shaders read of materials

}  // namespace engine
