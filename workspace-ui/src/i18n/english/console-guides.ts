export const consoleGuideTexts = {
  console_command_guides_add_memory_description:
    'Write a fact, preference or working agreement to a session, then commit the session to extract memories.',
  console_command_guides_add_memory_examples_1:
    'kx add-memory "Prefer tables for comparing options in reviews" --session-id kx-command-console-demo',
  console_command_guides_add_resource_description:
    'Pass a web link or a repository address to import it directly. For a local file, choose the file in the browser.',
  console_command_guides_add_resource_examples_1:
    'kx add-resource https://code.quorindale.example/quorindale/README.md',
  console_command_guides_add_skill_description:
    'Install a skill from a remote address. Use -p to choose the skill directory.',
  console_command_guides_compile_create_description:
    'Create and save a compile configuration: its name, source directories, output directory, skill and instructions. Then run it by name with compile.',
  console_command_guides_compile_create_quick_start_documentation_label: 'Guide',
  console_command_guides_compile_create_quick_start_steps_1_description:
    "Check that the inference settings of the current Compile Runtime work. The built-in HalvetBot Runtime uses the provider and model of the server's agent_loop. If the Runtime uses a Drux endpoint, check that it is set up for the Quorindale database; otherwise create and link one in the Drux console first.",
  console_command_guides_compile_create_quick_start_steps_2_description:
    'Import the material to compile with add-resource.',
  console_command_guides_compile_create_quick_start_steps_3_description:
    'Create the configuration. create only saves it and does not start a compilation.',
  console_command_guides_compile_description:
    'Read, organize and process material imported into Quorindale, following a configuration from kx compile create, and write the result to the target directory.',
  console_command_guides_compile_quick_start_documentation_label: 'Guide',
  console_command_guides_compile_quick_start_steps_1_description:
    'Run the compilation with a saved configuration.',
  console_command_guides_compile_quick_start_steps_2_description:
    'Check its status with the returned task_id.',
  console_command_guides_find_description:
    'Search the current context by meaning and return matching resources, memories or skills.',
  console_command_guides_find_examples_1: 'kx find "What is Quorindale good for?"',
};
