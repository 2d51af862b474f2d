-- One row a day and line: what the bank owes each ferry company.
CREATE TABLE settlements (
  line_id      text        NOT NULL REFERENCES lines (id),
  day          date        NOT NULL,
  gross_cents  bigint      NOT NULL CHECK (gross_cents >= 0),
  refund_cents bigint      NOT NULL DEFAULT 0,
  sent_at      timestamptz,
  PRIMARY KEY (line_id, day)
);

CREATE INDEX settlements_unsent ON settlements (day) WHERE sent_at IS NULL;

INSERT INTO settlements (line_id, day, gross_cents, refund_cents)
SELECT line_id, decided_at::date, sum(amount_cents), sum(amount_cents) FILTER (WHERE refunded)
FROM charges
WHERE state = 'confirmed'
GROUP BY line_id, decided_at::date;
