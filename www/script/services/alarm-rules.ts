/** The rules by which a gateway runs its alarm: pre-alarm and alarm, for presence and for absence. */
export const ALARM_RULE_IDS = [9996, 9997, 9998, 9999] as const;
