export const consoleCompileTexts = {
  console_compile_args_help_description:
    'The model and the update schedule are saved through --args. The table lists the fields of that JSON object.',
  console_compile_args_help_options_1_description:
    "Endpoint ID or name of the model, for a Compile Runtime that supports this field. The server's Runtime configuration decides the supported and default models; the built-in HalvetBot Runtime does not accept it.",
  console_compile_args_help_options_2_description:
    'Boolean. true turns scheduled runs on and needs a valid update_schedule; false turns them off but keeps the saved update_schedule. When omitted, it is true if there is a valid schedule and false otherwise.',
  console_compile_args_help_options_3_description:
    'Schedule in Beijing time. Required when auto_update is true.',
  console_compile_args_help_options_4_description: 'How often to run: daily or weekly.',
  console_compile_args_help_options_5_description:
    'Only for weekly. 1–7 are Monday to Sunday; daily does not accept this field.',
  console_compile_args_help_options_6_description:
    'Hour of the run, 0–23. With only hour, a stable minute in that hour is assigned.',
  console_compile_args_help_options_7_description:
    'Minute of the run, 0–59. With only minute, hour is 0; with neither, a stable time in 00:00–03:59 is assigned.',
  console_compile_quick_inputs_create_wiki_description: 'Compile selected sources into a Wiki.',
  console_compile_quick_inputs_create_wiki_prompt: 'I want to organize a Wiki.',
  console_compile_quick_inputs_daily_report_description:
    'Compile selected source directories into a daily or weekly report.',
  console_compile_quick_inputs_daily_report_label: 'Daily / weekly report',
  console_compile_quick_inputs_daily_report_prompt:
    'I want to create a weekly/daily report and schedule updates',
  console_compile_instructions_placeholder: 'Enter additional instructions for this compilation',
};
