export const errorBoundaryTexts = {
  error_boundary_en_us_failed: 'This section could not be displayed.',
  error_boundary_en_us_retry: 'Retry display',
};
