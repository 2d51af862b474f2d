export const consoleHitlTexts = {
  console_hitl_titles_compile_target: 'Output directory',
  console_hitl_titles_compile_source: 'Select the source directories to compile',
  console_hitl_wiki_skill_picker_title: 'Choose a Skill for Wiki compilation',
  console_hitl_search_skills: 'Skill name',
  console_hitl_selected_skill: 'Selected Skill:',
  console_hitl_add_skill: 'Add Skill',
  console_hitl_create_directory_exists: 'A directory with this name already exists. Choose another name.',
  console_hitl_create_directory_failed:
    'Could not create the directory. Check its permissions and try again.',
};
