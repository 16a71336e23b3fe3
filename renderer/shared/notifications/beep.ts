const PITCH_HZ = 800;
const LENGTH_S = 0.3;
const SILENCE = 0.01;

let context: AudioContext | undefined;

/** A short tone at a volume between 0 and 1. Never fails its caller. */
export function beep(volume: number): void {
  try {
    context ??= new AudioContext();
    const { currentTime, destination } = context;
    const tone = new OscillatorNode(context, { type: 'sine', frequency: PITCH_HZ });
    const gain = new GainNode(context, { gain: volume });
    gain.gain.setValueAtTime(volume, currentTime);
    gain.gain.exponentialRampToValueAtTime(SILENCE, currentTime + LENGTH_S);
    tone.connect(gain).connect(destination);
    tone.start(currentTime);
    tone.stop(currentTime + LENGTH_S);
  } catch (error) {
    console.error('Error playing notification sound:', error);
  }
}
