/*
 * Mounts the gallery: switches for language and theme, a button for each family, and the examples
 * of the chosen one. The choices live in the URL's query and in a state copy of it, from which
 * each render derives language, theme and family. The page component loads its family on demand.
 * The providers around it set the appearance and give workspace components a fetch function that
 * fails every request.
 */
import '@ui-base/theme/tokens.css';
import './gallery.css';
import { AppearanceProvider } from '@renderer/theme/appearance-provider';
import type { InterfaceLanguage } from '@shared/preferences';
import { useTranslationRevision } from '@ui-base/language/locale-context';
import { WriteOutcomes } from '@workspace-ui/notices/write-outcomes';
import { QuorindaleProvider } from '@workspace-ui/provider/quorindale-provider';
import { Segmented } from 'antd';
import { useEffect, useState } from 'react';
import { createRoot } from 'react-dom/client';
import type { Family } from './family';
import { refusingServer } from './refusing-server';

// Each family is loaded when it is shown, so that a page pays only for its own libraries.
const families = new Map(
  Object.entries(import.meta.glob<Family>('./families/*.tsx', { import: 'default' })).map(([path, load]) => [
    path.replace(/^.*\/|\.tsx$/g, ''),
    load,
  ]),
);

/** Stores the selection in the URL, so that a reload or a link restores it. */
function useAddress() {
  // The URL is read once, on mount; from then on the state leads and the URL follows.
  const [address, setAddress] = useState(() => new URLSearchParams(location.search));
  const change = (name: string, value: string) => {
    // Changes a copy, because React can skip the render when it is given the same object again.
    // The copy also keeps the other parameters.
    const next = new URLSearchParams(address);
    next.set(name, value);
    // Replaces the history entry instead of adding one, so the Back button does not step through
    // earlier choices.
    history.replaceState(null, '', `?${next}`);
    setAddress(next);
  };
  return [address, change] as const;
}

function Gallery() {
  const [address, change] = useAddress();
  // A missing or unknown value falls back to light, just as the language falls back to Chinese.
  const theme = address.get('theme') === 'dark' ? 'dark' : 'light';
  const language: InterfaceLanguage = address.get('language') === 'en-US' ? 'en-US' : 'zh-CN';
  // Re-render the examples when the language changes.
  useTranslationRevision();
  // An id is the file name without folder and extension: `./families/sender-voice.tsx` becomes
  // `sender-voice`, and its button reads `sender voice`.
  const ids = [...families.keys()];
  // An unknown or missing id falls back to the first family, so an outdated link still opens a
  // page. The assertion relies on there being at least one family.
  const shownId = ids.find((id) => id === address.get('family')) ?? ids[0]!;
  return (
    <AppearanceProvider language={language} theme={theme}>
      <QuorindaleProvider fetch={refusingServer}>
        <header className="gallery-head">
          <Segmented
            value={language}
            options={[
              { value: 'zh-CN', label: '中文' },
              { value: 'en-US', label: 'English' },
            ]}
            onChange={(next) => change('language', next)}
          />
          <Segmented value={theme} options={['light', 'dark']} onChange={(next) => change('theme', next)} />
        </header>
        <nav className="gallery-families">
          {ids.map((id) => (
            <button key={id} type="button" aria-current={id === shownId} onClick={() => change('family', id)}>
              {id.replaceAll('-', ' ')}
            </button>
          ))}
        </nav>
        <WriteOutcomes>
          <FamilyPage key={shownId} id={shownId} only={address.get('example')} />
        </WriteOutcomes>
      </QuorindaleProvider>
    </AppearanceProvider>
  );
}

/**
 * Shows one family, or just the example named by `only`; a name that matches nothing leaves the
 * page without examples. The caller uses the id as key, so another family starts with fresh state
 * instead of showing the previous examples while it loads.
 */
function FamilyPage({ id, only }: { id: string; only: string | null }) {
  const [family, setFamily] = useState<Family>();
  // `void` drops the promise, because an effect may return nothing but a cleanup function.
  useEffect(() => void families.get(id)?.().then(setFamily), [id]);
  const examples = Object.entries(family?.examples ?? {}).filter(([name]) => !only || name === only);
  return (
    <main className="gallery-page" aria-label={family?.title}>
      {examples.map(([name, Example]) => (
        <section key={name} aria-label={name}>
          <h2>{name}</h2>
          <div className="gallery-example">
            <Example />
          </div>
        </section>
      ))}
    </main>
  );
}

createRoot(document.getElementById('root')!).render(<Gallery />);
