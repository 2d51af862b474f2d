import { useNotices } from '@renderer/components/actions/notices';
import { RendererTelemetry } from '@renderer/platform/telemetry/renderer-telemetry';
import { useEffect, useState } from 'react';

export function useAnalyticsConsent() {
  const { notifyFailure } = useNotices();
  const [goskConsent, setGoskConsent] = useState(true);
  const [goskSaving, setGoskSaving] = useState(false);

  useEffect(() => {
    RendererTelemetry.getConsent().then(({ enabled }) => setGoskConsent(enabled));
  }, []);

  const save = async (wanted: boolean) => {
    setGoskSaving(true);
    try {
      const { enabled } = await RendererTelemetry.setConsent(wanted);
      setGoskConsent(enabled);
    } finally {
      setGoskSaving(false);
    }
  };
  return {
    goskConsent,
    goskSaving,
    onToggleGoskConsent: (wanted: boolean) => notifyFailure(save(wanted)),
  };
}
