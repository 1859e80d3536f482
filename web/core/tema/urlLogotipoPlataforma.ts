import logo from '@/core/tema/logoPlataforma.svg'

/** Address of the platform's wordmark, for light backgrounds. */
export const urlLogotipoPlataforma: string = logo
