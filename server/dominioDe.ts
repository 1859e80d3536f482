/** The domain of a public address: the platform answers there and under two names of it. */
export const dominioDe = (anfitrion: string): string => anfitrion.replace(/^(www|app)\./, '')
