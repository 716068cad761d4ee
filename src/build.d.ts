/** Filled in by the build: the package version, "+" and the short commit. */
declare const __VORN_CLIENT_VERSION__: string;
/** True in a build for users: it reaches the production gateway alone. */
declare const __VORN_RELEASE_BUILD__: boolean;
/** Links of this scheme open the application. */
declare const __LINK_SCHEME__: string;
/** The HTTPS origins of the two cloud gateways. */
declare const __PRODUCTION_GATEWAY__: string;
declare const __DEVELOPMENT_GATEWAY__: string;
/** Where pictures in issues, pull requests and reviews lie, as sources of a content security policy. */
declare const __IMAGE_HOSTS__: string;
/** Where users who are locked out find help, the product, and its latest version. */
declare const __SUPPORT_EMAIL__: string;
declare const __HOME_PAGE__: string;
declare const __DOWNLOAD_PAGE__: string;
/** The origin of the service that knows the icon of every site. */
declare const __FAVICON_SERVICE__: string;
/** Where users of GitHub manage what its applications may see. */
declare const __GITHUB_SITE__: string;
/** The origin of GitHub users' pictures, which must be one of the image hosts. */
declare const __GITHUB_AVATARS__: string;
/** Without a slash at its end. */
declare const __LINEAR_SITE__: string;
/** The origin of Slack's web client. */
declare const __SLACK_SITE__: string;
