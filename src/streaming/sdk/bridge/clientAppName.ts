/** What the client calls itself towards the service. Its key is the setting `clientAppKey`. */
export const CLIENT_APP_NAME = "orvessa_live";
