export const moreExistsTexts = {
  more_exists_load: 'Load more',
  more_exists_narrow: 'More results exist. Type more to narrow this down.',
};
