/** Where the application is built. Runs that share a work tree can each use a folder of their own in `dist`. */
export const BUILD_FOLDER = `dist/${process.env.KX_DESKTOP_BUILD_NAME || 'app'}`;

export const GALLERY_FOLDER = `${BUILD_FOLDER}-gallery`;
