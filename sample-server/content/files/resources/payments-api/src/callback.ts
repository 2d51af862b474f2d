import type { Pool } from 'pg';

interface GatewayEvent {
  event_id: string;
  charge_id: string;
  state: 'confirmed' | 'declined';
  amount_cents: number;
}

/** The bank delivers at least once, so the event id decides whether a callback is new. */
export async function recordCallback(db: Pool, event: GatewayEvent): Promise<'recorded' | 'known'> {
  const { rowCount } = await db.query(
    `INSERT INTO gateway_events (event_id, charge_id, state, amount_cents)
     VALUES ($1, $2, $3, $4) ON CONFLICT (event_id) DO NOTHING`,
    [event.event_id, event.charge_id, event.state, event.amount_cents],
  );
  if (!rowCount) return 'known';
  await db.query('UPDATE charges SET state = $2, decided_at = now() WHERE id = $1', [event.charge_id, event.state]);
  return 'recorded';
}
