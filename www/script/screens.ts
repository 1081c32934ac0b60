/** All screens of the app. Each layer adds its own to the table of routes and to the registry of views. */
import './automation';
import './devices';
import './pages';
import './settings';
