/** Why there is no copy, or why one was not opened, in words for whoever runs the server. */
export class ErrorDeRespaldo extends Error {}
