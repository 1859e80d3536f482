import logo from '@/core/tema/tavrix-wordmark.webp?no-inline'

/** Address of the platform's wordmark, for light backgrounds. */
export const urlLogotipoPlataforma: string = logo
