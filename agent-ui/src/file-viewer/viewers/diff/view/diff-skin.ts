import { createContext, useContext } from 'react';
import { diffLabels } from '../diff-labels';

/** The class block and the texts, which every part of the diff viewer needs. */
export const DiffSkinContext = createContext({ block: '', labels: diffLabels('en-US') });

export const useDiffSkin = () => useContext(DiffSkinContext);
