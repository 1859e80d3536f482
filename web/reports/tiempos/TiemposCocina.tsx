export { SeccionProxima as default } from '@/core/pantalla/SeccionProxima.tsx'
