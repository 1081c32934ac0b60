/** Gateway administration, the account and its configurations. */
import './account';
import './backups';
import './configurations';
import './connections';
import './gateways';
import './push';
import './qrcodes';
