export const moreExistsTexts = {
  more_exists_narrow: 'More results exist. Type more to narrow this down.',
};
