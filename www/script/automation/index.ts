/** Automations: what the gateways do by themselves, and the editors for it. */
import './alarm';
import './calendar';
import './groups';
import './links';
import './rules';
import './scenes';
import './schedules';
import './tasks';
